import { type KeyboardEvent, useState } from 'react';
import { hexToHsv, hsvToHex } from './colours.ts';
import { HsvArea } from './hsv-area.tsx';

interface HsvPickerProps {
  /** "#rrggbb" */
  color: string;
  /** Accessible names of the area and the hue bar. */
  label: string;
  hueLabel?: string;
  onChange: (color: string) => void;
}

type Steps = Readonly<Record<string, readonly [hue: number, saturation: number, value: number]>>;

const areaSteps: Steps = {
  ArrowLeft: [0, -2, 0],
  ArrowRight: [0, 2, 0],
  ArrowUp: [0, 0, 2],
  ArrowDown: [0, 0, -2],
};
const hueSteps: Steps = {
  ArrowLeft: [-4, 0, 0],
  ArrowRight: [4, 0, 0],
  ArrowUp: [4, 0, 0],
  ArrowDown: [-4, 0, 0],
};

/** `HsvArea` with keyboard support. Reports every intermediate colour, too. */
export function HsvPicker({ color, label, hueLabel = label, onChange }: HsvPickerProps) {
  // Local state, because a grey colour has no hue, and the hue bar would jump back.
  const [hsv, setHsv] = useState(() => hexToHsv(color));
  const change = (next: typeof hsv) => {
    setHsv(next);
    onChange(hsvToHex(next));
  };
  const onKeys = (steps: Steps) => (event: KeyboardEvent) => {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    const [hue, saturation, value] = step;
    change({
      hue: limit(hsv.hue + hue, 360),
      saturation: limit(hsv.saturation + saturation, 100),
      value: limit(hsv.value + value, 100),
    });
  };
  return (
    <HsvArea
      colour={hsv}
      onChange={change}
      areaProps={{ 'aria-label': label, onKeyDown: onKeys(areaSteps) }}
      hueProps={{ 'aria-label': hueLabel, 'aria-valuemax': 360, onKeyDown: onKeys(hueSteps) }}
    />
  );
}

function limit(value: number, max: number): number {
  return Math.min(Math.max(value, 0), max);
}
