import styled from '@emotion/styled';
import Slider, { type SliderProps } from '@mui/material/Slider';
import { useTheme } from '@mui/material/styles';
import { type ComponentProps, useRef, useState } from 'react';
import type { Direction } from '#i18n';
import { classes } from '../base/classes.ts';
import { LocalTheme } from '../base/local-theme.tsx';
import { QUILVANE_FONT_FAMILY, QUILVANE_TYPOGRAPHY_BODY } from '../tokens/type-scale.ts';
import { KEYBOARD_FOCUSED, sliderThemes } from './slider-theme.ts';

type Passed =
  | ('marks' | 'step' | 'valueLabelDisplay' | 'valueLabelFormat' | 'disabled' | 'size')
  | ('getAriaLabel' | 'getAriaValueText');

export interface TavloSliderProps
  extends Omit<ComponentProps<'div'>, 'onChange' | 'defaultValue'>,
    Pick<SliderProps, Passed> {
  /** Shown above the slider. */
  label?: string;
  value?: number;
  defaultValue?: number;
  min?: number;
  max?: number;
  orientation?: 'horizontal' | 'vertical';
  /** Step for the arrow keys along the slider. Other keys and the pointer use `step`. */
  keyboardStep?: number;
  /** By default the direction of the page. */
  direction?: Direction;
  onChange?: (event: Event, value: number, thumb: number) => void;
  /** Called with the final value when a drag or key press ends. */
  onChangeCommitted?: (event: Event | React.SyntheticEvent, value: number) => void;
}

/** A slider with one thumb, which has a focus ring only for focus by keyboard. */
export function TavloSlider({
  label,
  className,
  value,
  defaultValue,
  min = 0,
  max = 100,
  orientation = 'horizontal',
  keyboardStep,
  direction,
  onChange,
  onChangeCommitted,
  marks,
  step,
  valueLabelDisplay = 'auto',
  valueLabelFormat,
  disabled,
  size = 'small',
  getAriaLabel,
  getAriaValueText,
  ...root
}: TavloSliderProps) {
  const page = useTheme().direction;
  const runs = direction ?? page;
  const [own, setOwn] = useState(defaultValue ?? min);
  const shown = value ?? own;
  const reported = useRef<number>(undefined);
  const pressed = useRef(false);
  const [keyboardFocused, setKeyboardFocused] = useState(false);

  function change(event: Event, moved: number, thumb: number): void {
    const stepped = keyboardStep !== undefined && ARROWS[orientation].includes((event as KeyboardEvent).key);
    const next = stepped ? clamp(shown + Math.sign(moved - shown) * keyboardStep, min, max) : moved;
    reported.current = next;
    setOwn(next);
    onChange?.(event, next, thumb);
  }

  return (
    <Root
      data-testid="tavlo-slider"
      {...root}
      className={classes('TavloSlider-root', className)}
      {...{ [KEYBOARD_FOCUSED]: keyboardFocused ? '' : undefined }}
      onPointerDownCapture={(event) => {
        root.onPointerDownCapture?.(event);
        pressed.current = true;
      }}
      onFocusCapture={(event) => {
        root.onFocusCapture?.(event);
        setKeyboardFocused(!pressed.current);
        pressed.current = false;
      }}
      onBlurCapture={(event) => {
        root.onBlurCapture?.(event);
        setKeyboardFocused(false);
        pressed.current = false;
      }}
    >
      {label && <span className="TavloSlider-label">{label}</span>}
      <LocalTheme theme={sliderThemes[runs]}>
        <Slider
          {...{ min, max, step, marks, orientation, disabled, size }}
          {...{ valueLabelDisplay, valueLabelFormat, getAriaLabel, getAriaValueText }}
          aria-label={label}
          disableSwap
          value={shown}
          onChange={(event, moved, thumb) => change(event, Number(moved), thumb)}
          onChangeCommitted={(event, moved) => {
            onChangeCommitted?.(event, reported.current ?? Number(moved));
            reported.current = undefined;
          }}
          // Centres the thumb for right to left. The framework assumes a track that begins on the left.
          slotProps={{ thumb: { style: runs === 'rtl' && orientation === 'horizontal' ? CENTRED_RTL : undefined } }}
        />
      </LocalTheme>
    </Root>
  );
}

const ARROWS = { horizontal: ['ArrowLeft', 'ArrowRight'], vertical: ['ArrowUp', 'ArrowDown'] };
const CENTRED_RTL = { transform: 'translate(50%, -50%)' };

function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

const Root = styled.div({
  display: 'flex',
  flexDirection: 'column',
  width: '100%',
  fontFamily: QUILVANE_FONT_FAMILY,
  '& > .TavloSlider-label': { ...QUILVANE_TYPOGRAPHY_BODY, marginBottom: 8 },
});
