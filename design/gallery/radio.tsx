import { TavloRadio } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Radio group';

const faces = [
  { value: 'digital', label: 'Digital' },
  { value: 'analog', label: 'Analog' },
  { value: 'sand', label: 'Sand', disabled: true },
];

export default function RadioStates() {
  return (
    <Row caption="row, column, plain label">
      <TavloRadio options={faces} value="digital" row name="Clock face" />
      <TavloRadio options={faces} groupLabel="Clock face" name="face-column" />
      <TavloRadio options={faces} value="sand" labelClickable={false} name="Face, disabled one chosen" />
    </Row>
  );
}
