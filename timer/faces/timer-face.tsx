import { AppMode, storedThemes, type TimerTheme } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';
import { ClockFace } from './clock/clock-face.tsx';
import { CountdownFace } from './countdown/countdown-face.tsx';
import { StopwatchFace } from './stopwatch/stopwatch-face.tsx';
import './faces.css';

const faces = { [AppMode.Timer]: CountdownFace, [AppMode.Stopwatch]: StopwatchFace, [AppMode.Clock]: ClockFace };

/** The face for the current mode. Changing the mode resets the countdown or stopwatch. */
export function TimerFace() {
  const Face = faces[useTimerState(({ appMode }) => appMode)];
  const theme = useTimerState((state) => state.theme);
  return (
    <div className="timer-face" dir="ltr" style={themeVariables(theme)}>
      <Face />
    </div>
  );
}

/** CSS variables for a theme's colours. They are looked up by id, because a stored theme may be outdated. */
export function themeVariables({ id }: TimerTheme) {
  const { iconPlayBorderColor, bgColor, fontColor1 } =
    storedThemes.find((theme) => theme.id === id) ?? storedThemes[0]!;
  return { '--accent': iconPlayBorderColor, '--ground': bgColor, '--ink': fontColor1 };
}
