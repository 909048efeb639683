import type { KeyboardEvent, PointerEvent } from 'react';
import { useFormatter } from '#i18n/timer';
import { isActivation } from '#webcommon';
import { TimerElementIds } from '../../element-id.ts';
import { spokenDuration } from '../../time/index.ts';
import { DialNumber } from '../glyphs/index.ts';
import { centerAt, minuteAt, pointAt, sectorPath } from './dial.ts';

const SECTOR = 70;
const NUMBERS = 88;
/** Inner and outer radius of the ring of minutes. */
const STROKES = [101, 111] as const;
/** Inner and outer radius of the area that reacts to the pointer. It covers both rings. */
const TOUCH = [75, 119] as const;

/** Begins at the top, where the keyboard focus enters. */
const minutes = [60, ...Array.from({ length: 59 }, (_, index) => index + 1)];

interface Props {
  /** 0 to 60. */
  value: number;
  canPick: boolean;
  /** Called when a minute was chosen by keyboard. */
  onPick: (minute: number) => void;
  /** Called while the pointer is pressed on a minute. It may still move to another one. */
  onSlide: (minute: number) => void;
  onRelease: () => void;
  /** Moves the focus out of the ring. For hosts without a Tab key, where up, down and Enter leave it. */
  onLeave?: () => void;
}

export function AnalogDial({ value, canPick, onPick, onSlide, onRelease, onLeave }: Props) {
  const formatter = useFormatter();

  function slide(event: PointerEvent<SVGCircleElement>): void {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const { x, y, width, height } = event.currentTarget.ownerSVGElement!.getBoundingClientRect();
    const scale = 240 / width;
    const from = { x: (event.clientX - x - width / 2) * scale, y: (event.clientY - y - height / 2) * scale };
    onSlide(minuteAt(from.x, from.y, (NUMBERS + STROKES[0]) / 2 + 2));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: fieldsets don't exist in SVG
    <svg
      id="base-timer__svg"
      className="analog-dial"
      viewBox="-120 -120 240 240"
      role="group"
      aria-label={formatter.formatMessage({ id: 'timer.ariaLabel.analogTimer' })}
    >
      <circle className="analog-ground" r={SECTOR} />
      {value === 60 ? (
        <circle id="circle360" className="analog-sector" r={SECTOR} />
      ) : (
        <path id="TimerBG" className="analog-sector" d={sectorPath(0, 0, SECTOR, 0, value * 6)} />
      )}
      <line id="AnalogSecHand" className="analog-hand" y2={-106} style={{ rotate: `${value * 6}deg` }} />
      <circle className="analog-cap" r={5} />
      {minutes
        .filter((minute) => minute % 5 === 0)
        .map((minute) => (
          <g key={minute}>
            <circle className="analog-label" {...centerAt(minute * 6, NUMBERS)} r={minute > 9 ? 11.5 : 8.5} />
            <DialNumber value={minute} {...pointAt(minute * 6, NUMBERS)} height={12} />
          </g>
        ))}
      {minutes.map((minute) => (
        // biome-ignore lint/a11y/useSemanticElements: buttons don't exist in SVG
        <g
          key={minute}
          id={`${minute}s`}
          className={minute % 5 === 0 ? 'analog-stroke is-large' : 'analog-stroke'}
          role="button"
          tabIndex={minute === 60 ? 0 : -1}
          aria-label={spokenDuration({ hours: 0, minutes: minute, seconds: 0 }, formatter)}
          transform={`rotate(${minute * 6})`}
          onKeyDown={(event) => pressKey(event, minute, onPick, onLeave)}
        >
          <rect className="analog-focus" x={-5} y={-STROKES[1] - 3} width={10} height={16} rx={3} />
          <line y1={-STROKES[0]} y2={-STROKES[1]} />
        </g>
      ))}
      {canPick && (
        // This circle is for the pointer only. The keyboard uses the strokes.
        <circle
          className="analog-touch"
          data-testid="analog-touch"
          r={(TOUCH[0] + TOUCH[1]) / 2}
          strokeWidth={TOUCH[1] - TOUCH[0]}
          onPointerDown={(event) => {
            if (event.button !== 0) return;
            event.currentTarget.setPointerCapture(event.pointerId);
            slide(event);
          }}
          onPointerMove={slide}
          onLostPointerCapture={onRelease}
        />
      )}
    </svg>
  );
}

const steps: Readonly<Record<string, number>> = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 };

/** Arrow keys move the focus around the ring; Enter selects the minute. With `leave`, only left and right stay in it. */
function pressKey(event: KeyboardEvent, minute: number, pick: (minute: number) => void, leave?: () => void): void {
  const step = steps[event.key];
  if (!step && !isActivation(event.nativeEvent)) return;
  event.preventDefault();
  event.stopPropagation();
  if (!step) pick(minute);
  if (leave && event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') {
    const isAtEdge = event.key === 'ArrowUp' && minute === TOP;
    if (!isAtEdge) leave();
  } else if (step) document.getElementById(`${(minute + step + 60) % 60 || TOP}s`)?.focus();
}

const TOP = Number.parseInt(TimerElementIds.dialTop, 10);
