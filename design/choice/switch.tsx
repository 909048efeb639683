import Switch, { type SwitchProps } from '@mui/material/Switch';
import { type ChangeEvent, type ComponentProps, type FocusEvent, useRef } from 'react';
import { classes } from '../base/classes.ts';
import { LocalTheme } from '../base/local-theme.tsx';
import { useOwnCopy } from '../base/own-copy.ts';
import { useFocusMark } from './focus-mark.ts';
import { TavloLabeledBox } from './labeled-box.tsx';
import { switchTheme } from './switch-theme.ts';

export interface TavloSwitchProps extends Omit<SwitchProps, 'inputProps' | 'slotProps' | 'ref' | 'checked'> {
  label?: string;
  labelPlacement?: 'end' | 'start';
  /** A click on the label toggles the switch. */
  labelClickable?: boolean;
  /** `null` means undecided. The switch also toggles by itself; each change of this prop overrides that. */
  checked?: boolean | null;
  /** Clicks change from undecided to on, then off, then undecided again. */
  threeStateMode?: boolean;
  /** Called with the new state. Without it, `onChange` gets only on or off. */
  onThreeStateChange?: (event: ChangeEvent<HTMLInputElement>, state: boolean | null) => void;
  /** Attributes of the input element. */
  inputProps?: ComponentProps<'input'> & { [data: `data-${string}`]: unknown };
}

export function TavloSwitch({
  label = '',
  labelPlacement = 'end',
  labelClickable = true,
  inputProps,
  'aria-label': ariaLabel,
  ...others
}: TavloSwitchProps) {
  const atStart = labelPlacement === 'start';
  const control = (
    <BaseSwitch
      disableRipple
      className={classes(atStart && 'TavloSwitch-start')}
      inputProps={{ role: 'switch', 'aria-label': ariaLabel, ...inputProps }}
      {...others}
    />
  );
  return (
    <LocalTheme theme={switchTheme}>
      <TavloLabeledBox
        label={label}
        labelClickable={labelClickable}
        className={classes(atStart && 'TavloLabeledBox-start')}
        formControlProps={{ control, label, labelPlacement }}
      >
        {control}
      </TavloLabeledBox>
    </LocalTheme>
  );
}

/** Manages the state, and marks the switch while it has the focus by keyboard. */
function BaseSwitch({
  checked,
  defaultChecked = false,
  threeStateMode = false,
  onChange,
  onThreeStateChange,
  onFocus,
  onBlur,
  inputProps,
  className,
  ...others
}: Omit<TavloSwitchProps, 'label' | 'labelPlacement' | 'labelClickable'>) {
  const [state, setState] = useOwnCopy<boolean | null>(checked, defaultChecked);
  const input = useRef<HTMLInputElement>(null);
  const focusMark = useFocusMark(
    () => [input.current?.closest<HTMLElement>('.MuiSwitch-switchBase')],
    'TavloSwitch-focusVisible',
  );
  return (
    <Switch
      {...others}
      className={classes(className, state === null && 'TavloSwitch-indeterminate')}
      checked={state === true}
      onChange={(event: ChangeEvent<HTMLInputElement>, checked: boolean) => {
        const next = threeStateMode ? afterThisState(state) : checked;
        setState(next);
        if (threeStateMode && onThreeStateChange) onThreeStateChange(event, next);
        else onChange?.(event, next === true);
      }}
      onFocus={(event: FocusEvent<HTMLButtonElement>) => {
        focusMark.onFocus();
        onFocus?.(event);
      }}
      onBlur={(event: FocusEvent<HTMLButtonElement>) => {
        focusMark.onBlur();
        onBlur?.(event);
      }}
      slotProps={{ input: { ref: input, 'aria-checked': state ?? 'mixed', ...inputProps } }}
    />
  );
}

function afterThisState(state: boolean | null): boolean | null {
  return state === null ? true : state ? false : null;
}
