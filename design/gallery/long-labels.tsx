/*
 * Puts a very long label and a very long option into fields only 200 px wide, to show how they
 * shorten or wrap. It covers the text input, the select and the searchable select, the first and
 * last of them in both themes. Each field appears empty and filled, since the label has to fit in
 * both cases.
 */
import { LaunchButtonSelect, TavloInput, TavloInputSelect } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Long labels in narrow fields';

/**
 * Starts with a single word too long for the field, so breaking at spaces is not enough. The
 * option below begins the same way.
 */
const label = 'Geschwindigkeitsbegrenzung für alle Klassen der Schule';
const options = [{ value: 'a', label: 'Donaudampfschifffahrtsgesellschaft an der Donau' }];

/**
 * The text inputs are every pairing of four states with two values, eight per theme; `undefined`
 * is the plain state. Keys join both parts, such as `error Value`, to stay unique in the flattened
 * list. For the selects, an empty choice gives the id `long-undefined` and the filled one
 * `long-a`; the searchable ones add the theme, as in `long-dark-a`, so that no id occurs twice on
 * the page. The last field in each theme shows the long option as a chosen entry of a multiple
 * select.
 */
export default function LongLabels() {
  return (
    <>
      {(['light', 'dark'] as const).map((theme) => (
        <Row key={theme} caption={`text input, ${theme}`} dark={theme === 'dark'}>
          {[undefined, 'error', 'disabled', 'icon'].flatMap((state) =>
            ['', 'Value'].map((value) => (
              <div key={`${state} ${value}`} style={{ width: 200 }}>
                <TavloInput
                  fullWidth
                  required
                  theme={theme}
                  label={label}
                  value={value}
                  color={state === 'error' ? 'error' : undefined}
                  disabled={state === 'disabled'}
                  icon={state === 'icon' ? <i className="icon-edit-fill" /> : undefined}
                />
              </div>
            )),
          )}
        </Row>
      ))}
      <Row caption="select">
        {[undefined, options[0]].map((value) => (
          <div key={value?.value ?? 'none'} style={{ width: 200 }}>
            <LaunchButtonSelect id={`long-${value?.value}`} required title={label} options={options} value={value} />
          </div>
        ))}
      </Row>
      {(['light', 'dark'] as const).map((theme) => (
        <Row key={theme} caption={`searchable select, ${theme}`} dark={theme === 'dark'}>
          {[undefined, options[0]].map((value) => (
            <div key={value?.value ?? 'none'} style={{ width: 200 }}>
              <TavloInputSelect
                id={`long-${theme}-${value?.value}`}
                theme={theme}
                required
                selectLabel={label}
                options={options}
                value={value}
              />
            </div>
          ))}
          <div style={{ width: 200 }}>
            <TavloInputSelect
              id={`long-${theme}-tags`}
              theme={theme}
              multiSelect
              selectLabel={label}
              options={options}
              value={options}
            />
          </div>
        </Row>
      ))}
    </>
  );
}
