/*
 * Shows single checkboxes with and without a label, then groups built from one shared list of
 * options. Nothing here holds state: the starting state of each box comes from `defaultChecked`,
 * `indeterminate` or the group's `value`.
 */
import { TavloCheckbox, TavloCheckboxGroup } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Checkbox';

/**
 * Shared by the three groups. Wednesday is disabled, so the last group, with `value={['wed']}`,
 * shows an option that is chosen and disabled at once.
 */
const days = [
  { value: 'mon', label: 'Monday' },
  { value: 'tue', label: 'Tuesday' },
  { value: 'wed', label: 'Wednesday', disabled: true },
];

/**
 * The boxes without a visible label carry an `aria-label`, as they would have no accessible name
 * otherwise.
 */
export default function CheckboxStates() {
  return (
    <>
      <Row caption="label">
        <TavloCheckbox id="checkbox-label" label="No repeats" />
        <TavloCheckbox label="Checked" defaultChecked />
        <TavloCheckbox label="Some of them" indeterminate />
        <TavloCheckbox label="Label does nothing" labelClickable={false} />
        <TavloCheckbox label="Without space above and below" noTopBottomSpacing />
      </Row>
      <Row caption="no label, disabled">
        <TavloCheckbox aria-label="Alone" />
        <TavloCheckbox aria-label="Alone and checked" defaultChecked />
        <TavloCheckbox label="Disabled" disabled />
        <TavloCheckbox label="Disabled" disabled defaultChecked />
        <TavloCheckbox label="Disabled" disabled indeterminate />
      </Row>
      <Row caption="groups">
        <TavloCheckboxGroup groupLabel="Days" options={days} value={['tue']} />
        <TavloCheckboxGroup groupLabel="Days" groupTooltip="When the timer starts by itself" options={days} row />
        <TavloCheckboxGroup name="Days without a label" options={days} value={['wed']} />
      </Row>
    </>
  );
}
