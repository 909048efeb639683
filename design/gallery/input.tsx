/*
 * Shows the text input in seven light rows and one dark one: empty and filled, with success and
 * error messages, loading, disabled, as a password, with several lines, as a search field and in
 * the mini size. The values are fixed and no change handlers are passed, so this file holds no
 * state. The dark row repeats a selection of the light states with `theme="dark"`, and its `Row`
 * is dark too; the two belong together, since one styles the field and the other the ground behind
 * it.
 */
import { TavloInput } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Text input';

/**
 * The value 0 in `Seats left` is there because it is falsy but still a value: the field must look
 * filled, not empty. Fields with only a placeholder get an `aria-label` through `inputProps`. The
 * two lines in `Notes` are written as an expression in braces, because a plain JSX attribute would
 * show `\n` as a backslash and an n.
 */
export default function InputStates() {
  return (
    <>
      <Row caption="empty, filled, zero">
        <TavloInput id="input-empty" label="List name" placeholder="Class 4b" />
        <TavloInput label="List name" value="Class 4b" required />
        <TavloInput label="Seats left" value={0} />
        <TavloInput placeholder="No label" inputProps={{ 'aria-label': 'Nickname' }} />
      </Row>
      <Row caption="success and error">
        <TavloInput
          id="input-success"
          label="Email"
          value="ada@example.org"
          color="success"
          extraMessage="Looks good"
        />
        <TavloInput label="Email" value="ada@" color="error" extraMessage="This is no address" required />
      </Row>
      <Row caption="loading, icon, disabled">
        <TavloInput label="Checking" value="ada" loading />
        <TavloInput id="input-icon" label="With an icon" icon={<i className="icon-edit-fill" />} />
        <TavloInput label="Disabled" value="Can't be changed" disabled />
        <TavloInput label="Disabled" disabled />
      </Row>
      <Row caption="password">
        <TavloInput
          id="input-password"
          label="Password"
          value="Chalk"
          isPassword
          showSecurityLevel
          passwordSecurityLevel={2}
          extraMessage="Keep it to yourself"
        />
        <TavloInput label="Disabled" value="Chalk" isPassword disabled />
      </Row>
      <Row caption="several lines">
        <TavloInput id="input-lines" label="Notes" multiline value={'Bring scissors.\nGroups of three.'} fullWidth />
        <TavloInput
          label="Notes"
          multiline
          color="error"
          extraMessage="Say something"
          inputProps={{ maxLength: 100 }}
        />
      </Row>
      <Row caption="search, mini">
        <TavloInput name="search" label="Find a name" />
        <TavloInput id="input-mini" mini label="Minutes" value={5} inputProps={{ maxLength: 2 }} />
        <TavloInput mini label="Minutes" value={99} color="error" />
        <TavloInput mini label="Minutes" value={10} color="success" />
      </Row>
      <Row caption="on a dark ground" dark>
        <TavloInput id="input-dark" theme="dark" label="Email" />
        <TavloInput theme="dark" label="Email" value="ada@example.org" color="success" extraMessage="Looks good" />
        <TavloInput theme="dark" label="Email" value="ada@" color="error" extraMessage="This is no address" required />
        <TavloInput theme="dark" label="Disabled" value="Can't be changed" disabled />
        <TavloInput theme="dark" placeholder="No label" inputProps={{ 'aria-label': 'Nickname' }} />
        <TavloInput theme="dark" mini label="Minutes" value={5} />
        <TavloInput theme="dark" label="Notes" multiline value="Bring scissors." />
      </Row>
    </>
  );
}
