import { focusElement } from '#webcommon';
import { TimerElementIds } from '../element-id.ts';
import type { TimerStore } from '../store/index.ts';

/** The keyboard goes on from the button that opened the drawer. */
export function closeSettingsDrawer(timer: TimerStore): void {
  timer.closeDrawer();
  // A drawer that covers the page hides the button until it is gone.
  setTimeout(() => focusElement(document.getElementById(TimerElementIds.settings)));
}
