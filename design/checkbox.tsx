/*
 * Wraps the Material UI checkbox with a label, custom icons and a focus ring. `TavloCheckbox`
 * keeps the drawn state in `shown`, updates it on a change and then tells the owner.
 * `ringAroundLabel` decides where the ring goes: either the focus mark is given the box, or a
 * class on the box lets the theme draw a ring around the box alone. The theme at the end depends
 * on class names set in the component, so the two must be changed together.
 */
import Checkbox, { type CheckboxProps } from '@mui/material/Checkbox';
import SvgIcon from '@mui/material/SvgIcon';
import { alpha, type CSSObject } from '@mui/material/styles';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { classes } from './classes.ts';
import { useFocusMark, useHybridHover } from './focus-mark.ts';
import { CAN_HOVER } from './focus-ring.ts';
import { TavloLabeledBox } from './labeled-box.tsx';
import { LocalTheme, type ThemeFragment } from './local-theme.tsx';
import { useOwnCopy } from './own-copy.ts';
import {
  QUILVANE_BLUE,
  QUILVANE_DEEP_PURPLE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_TEXT,
} from './tokens/colors.ts';
import { QUILVANE_FONT_FAMILY, QUILVANE_TYPOGRAPHY_BODY } from './tokens/type-scale.ts';

export interface TavloCheckboxProps extends Omit<CheckboxProps, 'ref'> {
  label?: ReactNode;
  /** Without it the box is neither in the tab order nor shows a focus ring. */
  canGetKeyboardFocus?: boolean;
  /**
   * Also affects the focus ring: if false, the ring surrounds the box alone.
   */
  labelClickable?: boolean;
  noTopBottomSpacing?: boolean;
  /** A click on the label changes nothing: the owner sets `checked`. */
  isControlled?: boolean;
  /**
   * Spread last into the input's props, so it can override the `aria-label` and `aria-checked` set
   * here.
   */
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
  const box = useRef<HTMLButtonElement>(null);
  // The labelled box draws the ring around box and text where the text belongs to the control.
  const ringAroundLabel = canGetKeyboardFocus && Boolean(label) && labelClickable;
  // Passes a function because `box.current` is still null during the first render. The list is
  // empty if the box draws its own ring or can't be reached by keyboard.
  const focusMark = useFocusMark(() => (ringAroundLabel ? [box.current] : []));
  const { hovered, handlers } = useHybridHover();
  const control = (
    <Checkbox
      ref={box}
      checked={shown}
      onChange={(event, on) => {
        // Updates the own copy before telling the owner, so the change is recorded even without an
        // `onChange`.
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
        // The caller's handler must be called by hand, because this `onFocus` replaces the one
        // spread in from `others`. The same holds for `onBlur`.
        focusMark.onFocus();
        others.onFocus?.(event);
      }}
      onBlur={(event) => {
        focusMark.onBlur();
        others.onBlur?.(event);
      }}
    />
  );
  return (
    <LocalTheme theme={theme}>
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

const SQUARE = 'M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z';
/**
 * Spans 4 to 20 on both axes, one unit inside `SQUARE`, which spans 3 to 21. Cutting it out leaves
 * a frame one unit wide.
 */
const INNER_SQUARE = 'M5 4a1 1 0 0 0-1 1v14a1 1 0 0 0 1 1h14a1 1 0 0 0 1-1V5a1 1 0 0 0-1-1z';
/** The outlines of strokes with round ends, so that the even-odd rule cuts them out of the square. */
const TICK =
  'M8.942 12.058a.625.625 0 0 0-.884.884l2 2a.625.625 0 0 0 .884 0l5-5a.625.625 0 0 0-.884-.884L10.5 13.616z';
const BAR = 'M7.5 11.25a.75.75 0 0 0 0 1.5h9a.75.75 0 0 0 0-1.5z';

/**
 * The three icons are created once and shared by the checkboxes. `mark` can be called above its
 * definition because function declarations are hoisted.
 */
const unchecked = mark(`${SQUARE}${INNER_SQUARE}`);
const ticked = mark(`${SQUARE}${TICK}`);
const partly = mark(`${SQUARE}${BAR}`);

function mark(path: string) {
  return (
    <SvgIcon>
      <path fillRule="evenodd" clipRule="evenodd" d={path} />
    </SvgIcon>
  );
}

/**
 * The vertical padding equals that of the box. Without spacing, a negative margin cancels it in
 * the layout, 5 - 5 = 0, while the padding itself remains.
 */
const labelLook: CSSObject = {
  '.TavloCheckbox-wrap &': { paddingTop: 5, paddingBottom: 5 },
  '.TavloCheckbox-wrap.TavloLabeledBox-labelClickable &': { paddingLeft: 3 },
  '.TavloCheckbox-wrap-noTopBottomSpacing &': { marginTop: -5, marginBottom: -5 },
};

/**
 * An inset shadow serves as the border because it takes up no space, so the icon doesn't move when
 * the halo appears.
 */
const halo = (opacity: number, border: string): CSSObject => ({
  backgroundColor: alpha(QUILVANE_PURPLE_GRAPE, opacity),
  boxShadow: `inset 0 0 0 1px ${border}`,
});
const CHECKED = '&.Mui-checked, &.MuiCheckbox-indeterminate';
/**
 * For a ticked or partly ticked box the nested rule changes just the line colour. The fill stays
 * at 10% opacity.
 */
const hovered: CSSObject = {
  ...halo(0.1, QUILVANE_DEEP_PURPLE),
  [CHECKED]: halo(0.1, QUILVANE_PURPLE_GRAPE),
};
const pressed: CSSObject = {
  ...halo(0.3, QUILVANE_DEEP_PURPLE),
  [CHECKED]: halo(0.3, QUILVANE_PURPLE_GRAPE),
};

/**
 * The rule for `Mui-disabled` must follow the one for `CHECKED`: both weigh the same, so the later
 * one makes a disabled ticked box grey. The ring's inset fits the icon: a box of 34 holds a 24
 * pixel icon after 5 pixels of padding, so the square runs from 8 to 26 and the ring's inner edge
 * from 7 to 27, one pixel outside it.
 */
const theme: ThemeFragment = {
  components: {
    MuiTypography: { styleOverrides: { root: labelLook } },
    MuiSvgIcon: { styleOverrides: { root: { fontSize: 24 } } },
    MuiCheckbox: {
      styleOverrides: {
        root: {
          ...QUILVANE_TYPOGRAPHY_BODY,
          fontFamily: QUILVANE_FONT_FAMILY,
          boxSizing: 'border-box',
          maxWidth: 34,
          maxHeight: 34,
          padding: 5,
          color: QUILVANE_TEXT,
          '&:hover': { backgroundColor: 'transparent' },
          [CHECKED]: { color: QUILVANE_PURPLE_GRAPE },
          '&.Mui-disabled': { color: QUILVANE_NEUTRAL_DARK_GREY },
          [CAN_HOVER]: { '&:hover': hovered },
          '&.TavloCheckbox-hybridDeviceHover': hovered,
          '&:not(.TavloCheckbox-noLabel):active, &:not(.TavloCheckbox-noLabel):has(input:active)': pressed,
          '&.TavloCheckbox-noLabel.Mui-focusVisible::after': {
            content: '""',
            position: 'absolute',
            inset: 7,
            outline: `2px solid ${QUILVANE_BLUE}`,
            pointerEvents: 'none',
          },
        },
      },
    },
  },
};
