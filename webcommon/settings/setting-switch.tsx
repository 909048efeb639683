import type { KeyboardEvent } from 'react';
import { TavloSwitch, TavloTypography } from '#design';
import { isActivation } from '../keyboard/index.ts';
import './settings.css';

interface Props {
  id: string;
  label: string;
  checked: boolean;
  onChange: (isOn: boolean) => void;
}

/** A switch for a boolean setting, with a label. */
export function SettingSwitch({ id, label, checked, onChange }: Props) {
  return (
    <div className="settings-switch">
      <TavloTypography variant="body">{label}</TavloTypography>
      <TavloSwitch
        aria-label={label}
        checked={checked}
        inputProps={{ id, 'data-testid': id }}
        onChange={(_, isOn) => onChange(isOn)}
        onKeyDown={(event: KeyboardEvent) => {
          // Without `preventDefault`, Space would toggle the switch again when it is released.
          if (!isActivation(event.nativeEvent)) return;
          event.preventDefault();
          if (!event.repeat) onChange(!checked);
        }}
      />
    </div>
  );
}
