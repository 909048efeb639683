/*
 * Shows the select empty, with a choice and disabled, each in a box of fixed width. Two lists feed
 * it: `rounds` has the usual `value` and `label`, while `sounds` has other field names, which the
 * select is told about through `customOptionValue` and `customOptionLabel`.
 */
import { LaunchButtonSelect } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Select';

const sounds = [
  { fileName: 'none', displayName: 'No sound' },
  { fileName: 'bell', displayName: 'Bell' },
  { fileName: 'gong', displayName: 'Gong' },
];
/**
 * Eight options, from `0 rounds` to `7 rounds`. `select-zero` chooses the first, whose value 0 is
 * falsy but still a choice.
 */
const rounds = Array.from({ length: 8 }, (_, round) => ({ value: round, label: `${round} rounds` }));

/**
 * `value` takes the whole option object, not its key, so each choice is picked out of the list
 * that is passed as `options`.
 */
export default function SelectStates() {
  return (
    <Row caption="empty, chosen, disabled">
      <Sized>
        <LaunchButtonSelect id="select-rounds" title="Rounds" options={rounds} required />
      </Sized>
      <Sized>
        <LaunchButtonSelect
          id="select-sound"
          title="Sound"
          options={sounds}
          value={sounds[1]}
          customOptionValue="fileName"
          customOptionLabel="displayName"
        />
      </Sized>
      <Sized>
        <LaunchButtonSelect id="select-zero" title="Rounds" options={rounds} value={rounds[0]} required />
      </Sized>
      <Sized>
        <LaunchButtonSelect id="select-disabled" title="Rounds" options={rounds} disabled />
      </Sized>
      <Sized>
        <LaunchButtonSelect id="select-disabled-chosen" title="Rounds" options={rounds} value={rounds[3]} disabled />
      </Sized>
    </Row>
  );
}

function Sized({ children }: { children: React.ReactNode }) {
  return <div style={{ width: 220 }}>{children}</div>;
}
