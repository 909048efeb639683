import { AppMode, storedThemes, type TimerTheme } from '../settings/index.ts';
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

/** The colours of a face and of what stands around it. A stored theme only says which one it is. */
export function themeVariables({ id }: TimerTheme) {
  const { iconPlayBorderColor, bgColor, fontColor1 } =
    storedThemes.find((theme) => theme.id === id) ?? storedThemes[0]!;
  return { '--accent': iconPlayBorderColor, '--ground': bgColor, '--ink': fontColor1 };
}
