/*
 * Shows the searchable select with one choice, with several, in its message and disabled states,
 * and on a dark ground. The field gets its value from outside, so two small wrappers, `Single` and
 * `Multiple`, each hold the choice and pass the other settings through. The option lists are built
 * once at module level from the same cities, which keeps the objects the same between renders.
 */
import { useState } from 'react';
import { FormatterProvider } from '#i18n';
import { useFormatter } from '#i18n/design';
import { TavloInputSelect, type TavloInputSelectProps } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Searchable select';

/**
 * Every field is optional because a dividing line is an entry in the same list, with nothing but
 * `isDivider` set.
 */
interface City {
  value?: string | number;
  label?: string;
  region?: string;
  prefixIcon?: string;
  isDivider?: boolean;
}

/**
 * The first value is 0 on purpose of coverage: `zone-blank` starts with it, and a falsy value must
 * still count as a choice. Regions are not in order, Africa comes at Abidjan and again at Nairobi,
 * so `zone-groups` gets its groups from an unsorted list.
 */
const cities: City[] = [
  { value: 0, label: 'Abidjan', region: 'Africa' },
  { value: 1, label: 'Lima', region: 'America' },
  { value: 2, label: 'Paris', region: 'Europe' },
  { value: 3, label: 'Rome', region: 'Europe' },
  { value: 4, label: 'Nairobi', region: 'Africa' },
  { value: 5, label: 'Prague', region: 'Europe' },
  { value: 6, label: 'Quito', region: 'America' },
  { value: 7, label: 'Patna', region: 'Asia' },
];
/**
 * Nine entries: Abidjan, Lima and Paris, the line, then the other five. `slice` keeps the same
 * city objects, so `cities[0]` is also an entry of this list.
 */
const withLine = [...cities.slice(0, 3), { isDivider: true }, ...cities.slice(3)];
/**
 * These are copies, not the objects in `cities`. A field with these options takes its start from
 * here too, as `zone-icons` does with `withIcons[3]`, Rome.
 */
const withIcons = cities.map((city) => ({ ...city, prefixIcon: 'icon-check' }));
const none: City = { value: '', label: 'No city' };

/** The library's only text without a default. */
const limitText = {
  'tavlo.input.displayResults.error': 'Unable to display the results. Please refine your search criteria.',
};

export default function InputSelectStates() {
  // The inner provider around `zone-limit` needs a locale of its own. Passing on the current one
  // keeps that field in the direction and language of the page while adding the one message.
  const { locale } = useFormatter();
  return (
    <>
      <Row caption="single">
        <Single id="zone" selectLabel="City" required />
        <Single id="zone-chosen" selectLabel="City" start={cities[2]} helperText="Where the school is" />
        <Single id="zone-blank" selectLabel="City" start={cities[0]} blankOption={none} options={withLine} />
        <Single id="zone-groups" selectLabel="City" groupBy={(city) => city.region ?? ''} />
        <Single id="zone-icons" selectLabel="City" start={withIcons[3]} options={withIcons} showFieldPrefixIcon />
        <FormatterProvider locale={locale} messages={limitText}>
          <Single id="zone-limit" selectLabel="City, few matches only" resultLimitToOpenMenu={2} />
        </FormatterProvider>
      </Row>
      <Row caption="several">
        <Multiple id="zones" selectLabel="Cities" start={[]} />
        <Multiple id="zones-chosen" selectLabel="Cities" start={cities.slice(0, 3)} />
        <Multiple id="zones-disabled" selectLabel="Cities" start={cities.slice(0, 2)} disabled />
      </Row>
      <Row caption="states">
        <Single id="zone-error" selectLabel="City" errorMessage="Choose a city" />
        <Single id="zone-success" selectLabel="City" start={cities[1]} successMessage="Saved" />
        <Single id="zone-loading" selectLabel="City" loading />
        <Single id="zone-disabled" selectLabel="City" disabled helperText="Set by the school" />
        <Single id="zone-disabled-chosen" selectLabel="City" start={cities[1]} disabled />
      </Row>
      <Row caption="on a dark ground" dark>
        <Single id="zone-dark" theme="dark" selectLabel="City" helperText="Where the school is" />
        <Single id="zone-dark-chosen" theme="dark" selectLabel="City" start={cities[1]} successMessage="Saved" />
        <Single id="zone-dark-error" theme="dark" selectLabel="City" required errorMessage="Choose a city" />
        <Multiple id="zones-dark" theme="dark" selectLabel="Cities" start={cities.slice(0, 2)} />
      </Row>
    </>
  );
}

/**
 * What a caller may set. `value` and `onChange` are left out because the wrappers own them.
 */
type Settings = Omit<TavloInputSelectProps<City>, 'value' | 'onChange' | 'ref'>;

/**
 * Holds one city, or undefined while nothing is chosen. `options` stands before the spread, so a
 * caller's list replaces `cities`; `value` and `onChange` stand after it, so nothing passed in can
 * replace them. `start` counts only at the first render.
 */
function Single({ start, ...settings }: Settings & { start?: City }) {
  const [city, setCity] = useState(start);
  return (
    <div style={{ width: 250 }}>
      <TavloInputSelect options={cities} {...settings} value={city} onChange={(chosen) => setCity(chosen as City)} />
    </div>
  );
}

/**
 * The same for a list of cities. `start` is required here, so the value is an array from the
 * beginning, empty for `zones`.
 */
function Multiple({ start, ...settings }: Settings & { start: City[] }) {
  const [chosen, setChosen] = useState(start);
  return (
    <div style={{ width: 250 }}>
      <TavloInputSelect
        options={cities}
        {...settings}
        multiSelect
        value={chosen}
        onChange={(list) => setChosen(list as City[])}
      />
    </div>
  );
}
