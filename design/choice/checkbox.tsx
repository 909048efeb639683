/*
 * Provides a labelled checkbox and a group that manages a list of checked values. A change first
 * updates the checkbox's own copy, then calls its `onChange`. In a group that handler calls the
 * option's own `onChange` and then `toggle`, which stores the new list and passes it to the
 * parent. The group in turn derives each option's `checked` from the list, so the list decides
 * what is ticked. The look comes from `checkboxTheme`, with the group's spacing added by `Root`.
 */
import type { CSSObject } from '@emotion/react';
import styled from '@emotion/styled';
import Checkbox, { type CheckboxProps } from '@mui/material/Checkbox';
import FormControl from '@mui/material/FormControl';
import FormGroup from '@mui/material/FormGroup';
import FormLabel from '@mui/material/FormLabel';
import { type ComponentProps, type ReactNode, useId, useRef } from 'react';
import { classes } from '../base/classes.ts';
import { isTouchDevice } from '../base/devices.ts';
import { LocalTheme } from '../base/local-theme.tsx';
import { sameList, useOwnCopy } from '../base/own-copy.ts';
import { isBlank } from '../base/plain-text.ts';
import { QUILVANE_TEXT } from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SUBTITLE_04 } from '../tokens/type-scale.ts';
import { TavloTextTooltip, type TavloTextTooltipProps } from '../tooltip/text-tooltip.tsx';
import { checkboxTheme, partly, ticked, unchecked } from './checkbox-look.tsx';
import { useFocusMark, useHybridHover } from './focus-mark.ts';
import { LABELED_BOX_FOCUS, TavloLabeledBox } from './labeled-box.tsx';

export interface TavloCheckboxProps extends Omit<CheckboxProps, 'ref'> {
  /**
   * A blank label counts as none, so the focus ring then surrounds the box alone.
   */
  label?: ReactNode;
  /** If false, the checkbox can't be focused by Tab. */
  canGetKeyboardFocus?: boolean;
  labelClickable?: boolean;
  noTopBottomSpacing?: boolean;
  /** A click on the label doesn't toggle the checkbox itself. The parent sets `checked`. */
  isControlled?: boolean;
  inputProps?: ComponentProps<'input'>;
}

export function TavloCheckbox({
  label,
  checked,
  defaultChecked = false,
  onChange,
  className,
  canGetKeyboardFocus = true,
  labelClickable = true,
  noTopBottomSpacing = false,
  isControlled = false,
  'aria-label': ariaLabel,
  inputProps,
  ...others
}: TavloCheckboxProps) {
  const [shown, setShown] = useOwnCopy(checked, defaultChecked);
  // Handed to the focus mark below, which needs the DOM element when the ring surrounds the label
  // as well.
  const box = useRef<HTMLButtonElement>(null);
  // If the label is clickable, the focus ring surrounds both checkbox and label.
  const ringAroundLabel = canGetKeyboardFocus && !isBlank(label) && labelClickable;
  const focusMark = useFocusMark(() => (ringAroundLabel ? [box.current] : []));
  const { hovered, handlers } = useHybridHover();
  const control = (
    <Checkbox
      ref={box}
      checked={shown}
      onChange={(event, on) => {
        // Comes before `onChange`, so a checkbox whose owner passes no `checked` still records the
        // change.
        setShown(on);
        onChange?.(event, on);
      }}
      disableRipple
      icon={unchecked}
      checkedIcon={ticked}
      indeterminateIcon={partly}
      className={classes(
        canGetKeyboardFocus && !ringAroundLabel && 'TavloCheckbox-noLabel',
        hovered && 'TavloCheckbox-hybridDeviceHover',
      )}
      slotProps={{ input: { 'aria-label': ariaLabel, 'aria-checked': checked, ...inputProps } }}
      {...(canGetKeyboardFocus ? {} : { tabIndex: -1 })}
      {...handlers}
      {...others}
      onFocus={(event) => {
        focusMark.onFocus();
        others.onFocus?.(event);
      }}
      onBlur={(event) => {
        focusMark.onBlur();
        others.onBlur?.(event);
      }}
    />
  );
  // With `isControlled`, the click's default action is cancelled on the form control around box
  // and label.
  return (
    <LocalTheme theme={checkboxTheme}>
      <TavloLabeledBox
        label={label}
        labelClickable={labelClickable}
        disabled={others.disabled}
        className={classes(
          'TavloCheckbox-wrap',
          noTopBottomSpacing && 'TavloCheckbox-wrap-noTopBottomSpacing',
          className,
        )}
        formControlProps={{
          ...(isControlled && { onClick: (event) => event.preventDefault() }),
        }}
      >
        {control}
      </TavloLabeledBox>
    </LocalTheme>
  );
}

export interface TavloCheckboxOption extends Omit<TavloCheckboxProps, 'value'> {
  /**
   * Required and limited to plain values, because it serves as the React key and is looked up with
   * `indexOf` and `includes`. It must be unique within a group, and 1 and "1" don't match as
   * values.
   */
  value: string | number;
}

export interface TavloCheckboxGroupProps {
  options: readonly TavloCheckboxOption[];
  /** Values of the checked options. */
  value?: readonly TavloCheckboxOption['value'][];
  /**
   * Receives the whole new list, not just the value that changed.
   */
  onChange?: (value: TavloCheckboxOption['value'][]) => void;
  groupLabel?: string;
  /** Also the group's accessible name if it has no label. */
  name?: string;
  row?: boolean;
  /**
   * Default for the options. An option's own `labelClickable` overrides it.
   */
  labelClickable?: boolean;
  /**
   * Shown only together with `groupLabel`, since the tooltip is attached to the label.
   */
  groupTooltip?: string;
  groupTooltipProps?: TavloTextTooltipProps;
  className?: string;
}

export function TavloCheckboxGroup({
  options,
  value,
  onChange,
  groupLabel,
  name,
  row = false,
  labelClickable = true,
  groupTooltip,
  groupTooltipProps,
  className,
}: TavloCheckboxGroupProps) {
  const labelId = useId();
  // A missing `value` is replaced by the shared `NONE`, so the hook gets the same array on every
  // render instead of a new one.
  const [checked, setChecked] = useOwnCopy(value ?? NONE, NONE, sameList);

  // A ticked value goes to the end, so the list follows the order of ticking and not that of
  // `options`. With ['b'] checked, ticking 'a' gives ['b', 'a'], and unticking 'b' then gives
  // ['a']. If the value to remove isn't there, `at` is -1, no position matches and the list keeps
  // its content. The old array is left unchanged in each case.
  function toggle(toggled: TavloCheckboxOption['value'], on: boolean) {
    const at = checked.indexOf(toggled);
    const next = on ? [...checked, toggled] : checked.filter((_, position) => position !== at);
    setChecked(next);
    onChange?.(next);
  }

  // A `span`, because the text names the whole group through `labelId` and doesn't belong to a
  // single input.
  const label = groupLabel && (
    <FormLabel id={labelId} component="span" className="TavloCheckboxGroup-label">
      {groupLabel}
    </FormLabel>
  );
  // The order of the props on each checkbox matters. An option may override `name` and
  // `labelClickable`, which come before its spread, but not `value`, `checked` or `onChange`,
  // which come after it. In the tooltip, `groupTooltipProps.tooltipProps` comes last and can
  // replace even the title.
  return (
    <Root className={classes('TavloCheckboxGroup-root', className)}>
      {label && groupTooltip ? (
        <TavloTextTooltip
          {...groupTooltipProps}
          className={classes('TavloCheckboxGroup-tooltip', groupTooltipProps?.className)}
          tooltipProps={{
            type: 'info',
            ...(isTouchDevice() ? {} : { placement: 'right-start' as const }),
            title: groupTooltip,
            ...groupTooltipProps?.tooltipProps,
          }}
        >
          {label}
        </TavloTextTooltip>
      ) : (
        label
      )}
      <FormGroup
        row={row}
        className="TavloCheckboxGroup-items"
        {...(groupLabel && { role: 'group', 'aria-labelledby': labelId })}
        {...(!groupLabel && name && { role: 'group', 'aria-label': name })}
      >
        {options.map(({ value: optionValue, className: optionClass, ...option }) => (
          <TavloCheckbox
            key={optionValue}
            name={name}
            labelClickable={labelClickable}
            {...option}
            value={optionValue}
            className={classes('TavloCheckboxGroup-item', optionClass)}
            checked={checked.includes(optionValue)}
            onChange={(event, on) => {
              // Called explicitly, because the group's handler replaces the option's own. It runs
              // before the group's list changes.
              option.onChange?.(event, on);
              toggle(optionValue, on);
            }}
          />
        ))}
      </FormGroup>
    </Root>
  );
}

TavloCheckbox.Group = TavloCheckboxGroup;

/**
 * Declared below its use, which works because the component reads it only when it renders, after
 * the module has loaded.
 */
const NONE: readonly TavloCheckboxOption['value'][] = [];

/**
 * Adjusts the position of the ring on an item that currently has the focus class. `&` stands for
 * the element whose rules it is spread into.
 */
const focusRing = (sides: CSSObject): CSSObject => ({ [`&.${LABELED_BOX_FOCUS}::after`]: sides });

/**
 * Margins of -5 cancel the padding of the box, so an item's box takes 24 pixels in height instead
 * of 34. The gap of 8 between stacked items applies from the second one on, so there is none above
 * the first. In a row, clickable items get 24 pixels on the right instead, and the box moves 5
 * pixels to the left to make up for its padding.
 */
const Root = styled(FormControl)({
  '& .TavloCheckboxGroup-label, & .TavloCheckboxGroup-label.Mui-focused': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_04,
    color: QUILVANE_TEXT,
  },
  '& > .TavloCheckboxGroup-label, & > .TavloCheckboxGroup-tooltip': { marginBottom: 8 },
  '& .TavloCheckboxGroup-item': {
    ...focusRing({ top: 2, bottom: 2 }),
    '& .MuiCheckbox-root': { marginTop: -5, marginBottom: -5 },
    '& .MuiTypography-root': { paddingTop: 0, paddingBottom: 0 },
  },
  '& .TavloCheckboxGroup-items:not(.MuiFormGroup-row) > * + *': { marginTop: 8 },
  '& .MuiFormGroup-row .TavloLabeledBox-labelClickable': {
    marginRight: 24,
    ...focusRing({ left: 2 }),
    '& .MuiCheckbox-root': { marginLeft: -5 },
  },
});
