import { TimerElementIds } from '../../element-id.ts';
import { fromSeconds, HOUR } from '../../time/index.ts';
import { useTimerApp } from '../../timer-context.ts';
import type { CountdownProps } from './countdown-controls.tsx';
import { type TimeField, timeFields } from './edit-time.ts';
import { type TimeControls, TimeFields, type Typed } from './time-fields.tsx';

const controls: Readonly<Record<TimeField, TimeControls>> = {
  hours: {
    ids: [TimerElementIds.hoursUp, TimerElementIds.hoursDigits, TimerElementIds.hoursDown],
    arrows: ['timer.aira.arrow.increaseHours', 'timer.aira.arrow.decreaseHours'],
  },
  minutes: {
    ids: [TimerElementIds.minutesUp, TimerElementIds.minutesDigits, TimerElementIds.minutesDown],
    arrows: ['timer.aira.arrow.increaseMinutes', 'timer.aira.arrow.decreaseMinutes'],
  },
  seconds: {
    ids: [TimerElementIds.secondsUp, TimerElementIds.secondsDigits, TimerElementIds.secondsDown],
    arrows: ['timer.aira.arrow.increaseSeconds', 'timer.aira.arrow.decreaseSeconds'],
  },
};

interface Props extends CountdownProps {
  typed: Typed | undefined;
  onType: (typed: Typed | undefined) => void;
}

/** The set time of a countdown, which can be edited while nothing runs. */
export function TimeEditor({ run, countdown, typed, onType }: Props) {
  const { timer, host } = useTimerApp();
  const isIdle = countdown.status === 'idle';
  return (
    <TimeFields
      time={fromSeconds(countdown.left)}
      controls={controls}
      shown={isIdle || countdown.setTime >= HOUR ? timeFields : timeFields.slice(1)}
      isReadOnly={!isIdle}
      skipsArrows={host.kind !== 'panel'}
      typed={typed}
      onType={(next) => {
        if (next && !typed) timer.closeDrawer();
        onType(next);
      }}
      onEdit={(change) => run.edit(change)}
      onKeep={() => run.keep()}
    />
  );
}
