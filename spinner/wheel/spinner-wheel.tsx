import {
  type KeyboardEvent,
  type PointerEvent,
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useMemo,
  useRef,
} from 'react';
import { centerOf, type Point } from '#common';
import { useWindowSize, VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/spinner';
import { isActivation, NO_EFFECT } from '#webcommon';
import type { SpinnerItem, SpinnerList } from '../model/index.ts';
import { CenterResult } from './center-result.tsx';
import { spinOnRelease } from './flick.ts';
import { useSpin } from './use-spin.ts';
import { WheelDrawing } from './wheel-drawing.tsx';
import { RIM, wheelSize } from './wheel-size.ts';
import './wheel.css';

interface Props {
  list: SpinnerList;
  /** Width of the window that the drawer covers. */
  covered: number;
  /** Called once at the end of every spin. */
  onSelectItem: (item: SpinnerItem) => void;
  /** Called when the wheel starts and stops turning. */
  onTurn?: (isTurning: boolean) => void;
  sizeOf?: typeof wheelSize;
  ref?: Ref<WheelHandle>;
}

/** Controls the wheel from outside, such as for the voice assistant. */
export interface WheelHandle {
  /** Returns false, and does nothing, if the wheel is already turning. */
  spin(): boolean;
  /** Hides the result. */
  clear(): void;
}

/** The wheel. A tap in its middle, a flick or Enter spins it, and it stops at a random item. */
export function SpinnerWheel({ list, covered, onSelectItem, onTurn, sizeOf = wheelSize, ref }: Props) {
  const { formatMessage } = useFormatter();
  const window = useWindowSize();
  const items = list.list_value;
  const size = useMemo(() => sizeOf(window, covered, items.length), [sizeOf, window, covered, items.length]);
  const { phase, turning, startSpin, isSpinning, clearResult } = useSpin(list, onSelectItem);
  const isTurning = phase.name === 'spinning';
  const tellTurn = useEffectEvent(() => onTurn?.(isTurning));
  // biome-ignore lint/correctness/useExhaustiveDependencies: told at each change
  useEffect(tellTurn, [isTurning]);
  useImperativeHandle(ref, () => ({
    spin: () => {
      if (isSpinning()) return false;
      startSpin(true);
      return true;
    },
    clear: clearResult,
  }));
  const chart = useRef<HTMLDivElement>(null);
  const pressed = useRef<Point>(undefined);
  /** The key that started the spin. Its release must not hide the result. */
  const startKey = useRef<string>(undefined);

  function pressKey(event: KeyboardEvent): void {
    if (!isActivation(event.nativeEvent) || !(event.target as Element).closest('#spinnerCircleInner')) return;
    event.preventDefault();
    if (event.repeat || isSpinning()) return;
    startKey.current = event.key;
    startSpin(true);
  }

  const releasePointer = useEffectEvent((event: globalThis.PointerEvent) => {
    const from = pressed.current;
    pressed.current = undefined;
    const way = from && !isSpinning() && spinOnRelease(discOf(chart.current!), from, pointOf(event));
    if (way) startSpin(way === 'clockwise');
    else if (isInMainContent(event)) clearResult();
  });
  const releaseKey = useEffectEvent((event: globalThis.KeyboardEvent) => {
    const isStart = event.key === startKey.current;
    startKey.current = undefined;
    if (!isStart && isInMainContent(event)) clearResult();
  });
  useEffect(() => {
    const stop = new AbortController();
    document.addEventListener('pointerup', (event) => event.isPrimary && releasePointer(event), stop);
    // A palm on the panel, for example, cancels a touch without a release.
    document.addEventListener('pointercancel', () => (pressed.current = undefined), stop);
    document.addEventListener('keyup', (event) => releaseKey(event), stop);
    return () => stop.abort();
  }, []);

  const result = phase.name === 'result' ? phase : undefined;
  return (
    <div id="main-wheel-container" data-testid="main-wheel-container" className="main-wheel-container">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button in the middle of the drawing has the role */}
      <div
        ref={chart}
        id="chart"
        data-testid="chart"
        className="chart-iframe chart-qts"
        style={{ width: size.chartWidth, height: size.chartWidth, '--rim': `${(RIM * size.chartWidth) / 2}px` }}
        onPointerDown={(event: PointerEvent) => {
          if (event.isPrimary && event.button === 0) pressed.current = pointOf(event);
        }}
        onKeyDown={pressKey}
      >
        <WheelDrawing
          items={items}
          size={size}
          turningRef={turning}
          isSpinning={phase.name === 'spinning'}
          result={result}
        />
        {result?.inCenter && <CenterResult title={items[result.item]!.title} width={size.chartWidth} />}
      </div>
      <VisuallyHidden aria-live="polite">
        {phase.name === 'spinning' && ` ${list.list_name} ${formatMessage({ id: 'aria.spinnerSpinning' })}`}
      </VisuallyHidden>
      <VisuallyHidden aria-live="polite">{result && announcement(items[result.item]!)}</VisuallyHidden>
    </div>
  );

  function announcement({ title }: SpinnerItem): string {
    const { celebration } = list.settings;
    const text = formatMessage({ id: 'aria.spinnerResult' }, { result: title });
    if (celebration.fileName === NO_EFFECT) return text;
    return `${text}\n${celebration.displayName ?? ''} ${formatMessage({ id: 'aria.spinnerCelebration' })}`;
  }
}

function discOf(chart: Element) {
  const rect = chart.getBoundingClientRect();
  return { center: centerOf(rect), radius: rect.width / 2 };
}

function pointOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  return { x: clientX, y: clientY };
}

function isInMainContent({ target }: Event): boolean {
  return target instanceof Element && target.closest('#main-content') !== null;
}
