/*
 * Shows a switch inside a labeled box, with the caption plain, clickable, placed first and
 * disabled.
 */
import { TavloLabeledBox, TavloSwitch } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Labeled box';

/**
 * Only the box with `labelClickable` leaves its switch without an `aria-label`; in the others the
 * switch repeats the caption as its own name.
 */
export default function LabeledBoxStates() {
  return (
    <Row caption="plain, clickable, disabled">
      <TavloLabeledBox label="Only a caption">
        <TavloSwitch aria-label="Only a caption" />
      </TavloLabeledBox>
      <TavloLabeledBox label="Operates the control" labelClickable>
        <TavloSwitch />
      </TavloLabeledBox>
      <TavloLabeledBox label="Caption first" className="TavloLabeledBox-start">
        <TavloSwitch aria-label="Caption first" />
      </TavloLabeledBox>
      <TavloLabeledBox label="Disabled" disabled>
        <TavloSwitch aria-label="Disabled" disabled />
      </TavloLabeledBox>
    </Row>
  );
}
