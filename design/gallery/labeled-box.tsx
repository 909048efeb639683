import { TavloLabeledBox } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Labeled box';

export default function LabeledBoxStates() {
  return (
    <Row caption="plain, clickable, disabled">
      <TavloLabeledBox label="Only a caption">
        <input type="checkbox" />
      </TavloLabeledBox>
      <TavloLabeledBox label="Operates the control" labelClickable>
        <input type="checkbox" />
      </TavloLabeledBox>
      <TavloLabeledBox label="Caption first" className="TavloLabeledBox-start">
        <input type="checkbox" />
      </TavloLabeledBox>
      <TavloLabeledBox label="Disabled" disabled>
        <input type="checkbox" disabled />
      </TavloLabeledBox>
    </Row>
  );
}
