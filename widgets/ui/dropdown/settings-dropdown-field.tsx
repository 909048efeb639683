/*
 * Puts a visible label beside an `InteractiveDropdown` and passes the remaining props through to
 * it. `disabled` is taken out of them because the surrounding row needs it too, for its style.
 */
import { useId } from 'react';
import { classes } from '#design';
import { InteractiveDropdown, type InteractiveDropdownProps } from './interactive-dropdown.tsx';

export interface SettingsDropdownFieldProps<Value extends string | number>
  extends Pick<InteractiveDropdownProps<Value>, 'value' | 'options' | 'disabled' | 'activationRequired' | 'onChange'> {
  label: string;
}

/** A dropdown with a label, for a settings panel or dialog. */
export function SettingsDropdownField<Value extends string | number>({
  label,
  disabled = false,
  ...dropdown
}: SettingsDropdownFieldProps<Value>) {
  // Unique for each field, so that several fields on one page keep their labels apart.
  const labelId = useId();
  return (
    <div className={classes('settings-field', 'settings-dropdown-field', disabled && 'is-disabled')}>
      <span id={labelId} className="settings-dropdown-label">
        {label}
      </span>
      <InteractiveDropdown
        {...dropdown}
        disabled={disabled}
        className="settings-dropdown"
        valueClassName="settings-dropdown-value"
        ariaLabelledBy={labelId}
      />
    </div>
  );
}
