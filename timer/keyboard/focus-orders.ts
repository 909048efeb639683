import { focusOrder } from '#webcommon';
import { TimerElementIds as ids, themeSwatchId } from '../element-id.ts';
import { AppMode } from '../settings/index.ts';

const drawerFocusOrder = [
  AppMode.Timer,
  AppMode.Stopwatch,
  AppMode.Clock,
  ids.closeDrawer,
  ids.settingsTab,
  ids.stylesTab,
  ids.timerDigital,
  ids.timerAnalog,
  ids.celebration,
  ids.timerSound,
  ids.endPhrase,
  ids.centiseconds,
  ids.stopwatchSound,
  ids.clockDigital,
  ids.clockAnalog,
  ids.clockSeconds,
  ids.clock24Hours,
  ids.timeZone,
  ...[0, 1, 2].map(themeSwatchId),
];

/** The controls of the open drawer, in the order in which the keys lead through them. */
export function drawerControls(): HTMLElement[] {
  return focusOrder(drawerFocusOrder);
}
