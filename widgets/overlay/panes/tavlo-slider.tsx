/*
 * Puts a text label before a small Material UI slider, which gets the props in `others`.
 */
import Slider, { type SliderProps } from '@mui/material/Slider';
import type { Direction } from '#i18n';
/**
 * The label isn't linked to the input, so callers name that with `getAriaLabel`.
 */
export function TavloSlider({
  label,
  className,
  keyboardStep,
  direction,
  ...others
}: Omit<SliderProps, 'ref'> & { label?: string; keyboardStep?: number; direction?: Direction }) {
  return (
    <div className={className} dir={direction}>
      <span style={{ font: '400 14px/24px Noto Sans', color: '#49494c' }}>{label}</span>
      <Slider size="small" {...others} sx={{ color: '#7D3F98', height: 6 }} />
    </div>
  );
}
