/*
 * Builds a WidgetHubMain on a test shell, so that tests can open widgets and inspect their
 * windows. The shell is installed first, because the hub asks for it in its constructor. Placement
 * is only recorded: targets for the positioner are collected in `moved`, and moveHubTo imitates a
 * hub window that changes to another display. The hub is destroyed when the test ends.
 */
import { onTestFinished, vi } from 'vitest';
import { gatedIpc } from '#bridge';
import type { OpenerOptions, WidgetTypeRecord } from '#hub';
import { WidgetHubMain, type WidgetHubMainOptions, WidgetWindowManager } from '#hub/desktop';
import { type Display, installShell, type ShellWindow, type View } from '#platform/shell';
import { type BrowserShellOptions, createTestShell } from '#platform/shell/browser';
import { widgetType } from '../stores/widget-types.fixture.ts';
import { cryptoAdapter } from './hub-desk.fixture.ts';

const splashUrl = 'file:///pages/splash.html';

/** Starts a hub whose widgets have windows on the real desktop. Their pages are simulated. */
export async function startWidgetDesk(
  types: readonly Partial<WidgetTypeRecord>[] = [{}],
  options: Partial<WidgetHubMainOptions> = {},
  shellOptions: BrowserShellOptions = {},
) {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const desktop = createTestShell(shellOptions);
  installShell(desktop);
  const moved: { window: ShellWindow; x: number; y: number; skipFocus?: boolean }[][] = [];
  let place = () => {};
  let hubDisplay = desktop.displays.primary();
  const main = new WidgetHubMain({
    ipc: gatedIpc,
    cryptoAdapter,
    autoDestroyOnQuit: false,
    widgetTypes: types.map((type) => widgetType('dice', { entry: 'file:///pages/dice.html', ...type })),
    placement: {
      targeting: { getCurrentDisplay: () => hubDisplay },
      // Keeps the hub's callback for moveHubTo. Until a hub window has been created, `place` does
      // nothing.
      followDisplays: (_, follow) => {
        place = follow;
        return () => {};
      },
      // Each call adds one copied batch, so a test can see which moves were made together.
      createPositioner: () => ({ updateTargets: (targets) => void moved.push([...targets]), stop() {} }),
    },
    createWidgetWindows: (given) => new WidgetWindowManager({ ...given, splashUrl, openExternalUrl() {} }),
    ...options,
  });
  // Registering replaces the callback, so a test that sets its own has to grant the rights for
  // file: pages again.
  main.onCreateWidgetConfig(() => ({ page: { rights: { kind: 'widget', origins: ['file:'] } } }));
  await main.core.initialize();
  onTestFinished(() => main.destroy());

  const open = async (type = 'dice', opener?: OpenerOptions) => {
    const { instanceId } = await main.widgets.addOfType(type, opener);
    const window = main.getWidgetWindow(instanceId)!;
    // The record is a function, so that each call reads the hub's current state.
    return { instanceId, window, record: () => main.widgets.getInstance(instanceId) };
  };
  const moveHubTo = (display: Display) => {
    hubDisplay = display;
    place();
  };
  return { desktop, main, open, moved, moveHubTo };
}

/** Returns the address of the topmost page in a widget's window. */
export function shownPage(window: ShellWindow): string | undefined {
  // The last view is the topmost one. A window without views gives undefined.
  return window.views().at(-1)?.url();
}

export function splashOf(window: ShellWindow): View | undefined {
  return window.views().find((view) => view.url() === splashUrl);
}
