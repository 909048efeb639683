import type { HTMLAttributes, PointerEvent } from 'react';
import { type HsvColour, hsvToHex } from './colours.ts';
import './hsv-area.css';

/** Additional attributes for one of the two controls. */
type ControlAttributes = HTMLAttributes<HTMLElement> & { [data: `data-${string}`]: string | undefined };

export interface HsvAreaProps {
  colour: HsvColour;
  onChange: (colour: HsvColour) => void;
  areaProps?: ControlAttributes;
  hueProps?: ControlAttributes;
}

/**
 * An area for saturation (horizontal) and brightness (vertical), with a bar for the hue. Handles only the pointer. The
 * parent can add keys.
 */
export function HsvArea({ colour, onChange, areaProps, hueProps }: HsvAreaProps) {
  const { hue, saturation, value } = colour;
  return (
    <div className="hsv-area" dir="ltr">
      <div
        role="slider"
        tabIndex={0}
        aria-valuenow={saturation}
        className="hsv-area__saturation"
        style={{ backgroundColor: pureHue(hue) }}
        {...areaProps}
        {...dragHandlers((x, y) => onChange({ hue, saturation: x * 100, value: (1 - y) * 100 }))}
      >
        <div
          className="hsv-area__handle"
          style={{ left: `${saturation}%`, top: `${100 - value}%`, backgroundColor: hsvToHex(colour) }}
        />
      </div>
      <div
        role="slider"
        tabIndex={0}
        aria-valuenow={hue}
        className="hsv-area__hue"
        {...hueProps}
        {...dragHandlers((x) => onChange({ hue: x * 360, saturation, value }))}
      >
        <div className="hsv-area__handle" style={{ left: `${(hue / 360) * 100}%`, backgroundColor: pureHue(hue) }} />
      </div>
    </div>
  );
}

/** Reports the pointer's position while it is pressed, as fractions of the element's size from its top left corner. */
function dragHandlers(onPoint: (x: number, y: number) => void) {
  const tell = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    onPoint(fraction(clientX - left, width), fraction(clientY - top, height));
  };
  return {
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      tell(event);
    },
    onPointerMove: (event: PointerEvent<HTMLElement>) => {
      if (event.currentTarget.hasPointerCapture(event.pointerId)) tell(event);
    },
  };
}

function fraction(distance: number, length: number): number {
  return Math.min(Math.max(distance / length, 0), 1);
}

function pureHue(hue: number): string {
  return hsvToHex({ hue, saturation: 100, value: 100 });
}
