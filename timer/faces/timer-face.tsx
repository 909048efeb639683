import { AppMode, type TimerTheme } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';
import { ClockFace } from './clock/clock-face.tsx';
import { CountdownFace } from './countdown/countdown-face.tsx';
import { StopwatchFace } from './stopwatch/stopwatch-face.tsx';
import './faces.css';

const faces = { [AppMode.Timer]: CountdownFace, [AppMode.Stopwatch]: StopwatchFace, [AppMode.Clock]: ClockFace };

/** What the window shows of the time, by its mode. A face that goes away forgets how far it was. */
export function TimerFace() {
  const Face = faces[useTimerState(({ appMode }) => appMode)];
  const theme = useTimerState((state) => state.theme);
  return (
    <div className="timer-face" dir="ltr" style={themeVariables(theme)}>
      <Face />
    </div>
  );
}

export function themeVariables({ iconPlayBorderColor, bgColor, fontColor1 }: TimerTheme) {
  return { '--accent': iconPlayBorderColor, '--ground': bgColor, '--ink': fontColor1 };
}
