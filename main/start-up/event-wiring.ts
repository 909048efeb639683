import { sendConsoleLine } from '../windows/index.ts';
import type { Components } from './components.ts';

/** What an event of one component leads to in the others. */
const rows: readonly ((components: Components) => void)[] = [
  ({ loginItemManager, windowManager }) =>
    loginItemManager.on('isFirstRun', (value) => sendConsoleLine(windowManager, `Application first run: ${value}`)),
];

export function wireEvents(components: Components): void {
  for (const wire of rows) wire(components);
}
