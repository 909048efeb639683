import { useLayoutEffect, useRef } from 'react';
import type { Countdown } from './countdown.ts';

/** The ring around a digital countdown. It shows which share of the time is left, clockwise from the top. */
export function CountdownRing({ countdown }: { countdown: Countdown }) {
  const arc = useRef<SVGCircleElement>(null);
  const { status, endsAt, setTime, left } = countdown;
  const isRunning = status === 'running';
  const rest = setTime > 0 ? left / setTime : 0;

  // A single animation covers the whole run, so ticks don't restart it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `rest` matters only when the run starts
  useLayoutEffect(() => {
    if (!isRunning) return;
    const duration = left * 1000;
    const draining = arc.current!.animate([{ strokeDashoffset: 1 - rest }, { strokeDashoffset: 1 }], {
      duration,
      fill: 'forwards',
    });
    return () => draining.cancel();
  }, [isRunning, endsAt, setTime]);

  return (
    <svg className="ring" viewBox="0 0 100 100" strokeWidth={4} aria-hidden="true">
      <circle cx={50} cy={50} r={45} strokeOpacity={0.2} />
      <circle
        ref={arc}
        cx={50}
        cy={50}
        r={45}
        pathLength={1}
        strokeDasharray="1 1"
        strokeDashoffset={isRunning ? undefined : 1 - rest}
        strokeLinecap="round"
        strokeOpacity={rest > 0 ? 1 : 0}
        transform="rotate(-90 50 50)"
      />
    </svg>
  );
}
