import { useState } from 'react';
import { fromSeconds, toSeconds } from '../../time/index.ts';
import { useTimerState } from '../../timer-context.ts';
import { CountdownControls, type CountdownProps } from './countdown-controls.tsx';
import { CountdownRing } from './countdown-ring.tsx';
import { withTyped } from './edit-time.ts';
import { TimeEditor } from './time-editor.tsx';
import type { Typed } from './time-fields.tsx';

/** The digital countdown in a ring that drains. */
export function DigitalTimer({ run, countdown }: CountdownProps) {
  const isInRing = useTimerState(({ isClockLayout }) => isClockLayout);
  const [typed, setTyped] = useState<Typed>();
  const set = fromSeconds(countdown.setTime);
  return (
    <div className="ring-face">
      {isInRing && <CountdownRing countdown={countdown} />}
      <TimeEditor run={run} countdown={countdown} typed={typed} onType={setTyped} />
      <CountdownControls
        run={run}
        countdown={countdown}
        name="timer.ariaLabel.digitalTimer"
        canPlay={toSeconds(typed ? withTyped(set, typed.field, typed.text) : set) > 0}
      />
    </div>
  );
}
