import { TavloScaleSelection } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Scale selection';

const seconds = [
  { value: 2, label: '2 s', ariaLabel: 'Two seconds' },
  { value: 5, label: '5 s', ariaLabel: 'Five seconds' },
  { value: 10, label: '10 s', ariaLabel: 'Ten seconds' },
  { value: 20, label: 'very long', ariaLabel: 'Twenty seconds' },
];

export default function ScaleSelectionStates() {
  return (
    <Row caption="none, chosen, disabled">
      <TavloScaleSelection id="scale-none" label="Spin duration" scales={seconds} />
      <TavloScaleSelection id="scale-chosen" label="Spin duration" scales={seconds} value={5} />
      <TavloScaleSelection id="scale-disabled" label="Spin duration" scales={seconds} value={10} disabled />
      <TavloScaleSelection id="scale-hidden" label="Spin duration" labelHidden scales={seconds} value={2} />
    </Row>
  );
}
