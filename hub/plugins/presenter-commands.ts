/*
 * Maps the operations that a presenter may invoke to the calls on the hub that carry them out. A
 * session registers each entry under its key, passes `run` the hub and the received arguments, and
 * answers with the result. Most window commands differ only in the arguments they take, so one
 * helper builds them: it finds the window by `instanceId` and passes on just the fields that the
 * entry picks.
 */
import type { WidgetHub } from '../core/widget-hub.ts';
import type { WindowsModule } from '../core/windows-module.ts';
import { reorderPresenterCatalog } from './presenter-catalog.ts';

// biome-ignore lint/suspicious/noExplicitAny: what the presenter sends along with a command
type Arguments = any;

/**
 * One entry of the table. It holds no state of its own, so the same entry serves one session after
 * another.
 */
export interface PresenterCommand {
  /**
   * May return a promise, which the session awaits before it answers.
   */
  run(hub: WidgetHub, args: Arguments): unknown;
  /** The presenter has applied the change to its own copy already, so it isn't sent back. */
  echoed?: boolean;
}

/** Creates a command on a widget's window, from an operation of the windows module and the arguments that it takes. */
function onWindow(
  operation: Exclude<keyof WindowsModule, symbol>,
  argumentsOf: (args: Arguments) => unknown[] = () => [],
): PresenterCommand {
  // Each call makes a new object, so an entry can spread it and add `echoed` without changing
  // another command.
  return {
    run({ windows }, args) {
      // For `setOpacity` with `{ instanceId: 'a', opacity: 0.5 }` this calls
      // `windows.setOpacity('a', 0.5)`. It is called as a member of `windows`, so that the
      // operation keeps its `this`. The result isn't returned, so the response is `ok`.
      (windows[operation] as (instanceId: string, ...args: unknown[]) => void)(args.instanceId, ...argumentsOf(args));
    },
  };
}

/** The commands that the presenter can send to the hub. If one returns nothing, the response is `ok`. */
export const presenterCommands: Readonly<Record<string, PresenterCommand>> = {
  'presenter.widgets.addOfType': {
    // Only the id goes into the response, not the rest of what the hub returns for the new widget.
    run: async ({ widgets }, { type, options }) => ({
      instanceId: (await widgets.addOfType(type, options)).instanceId,
    }),
  },
  'presenter.widgets.remove': { run: ({ widgets }, { instanceId }) => widgets.remove(instanceId) },
  'presenter.widgets.removeAll': { run: ({ widgets }, { excludeTypes }) => widgets.removeAll(excludeTypes) },
  'presenter.widgets.onWindowLoaded': { run: ({ widgets }, { instanceId }) => widgets.onWindowLoaded(instanceId) },
  'presenter.widgets.onWindowReload': { run: ({ widgets }, { instanceId }) => widgets.onWindowReload(instanceId) },
  'presenter.widgets.types.reorder': {
    // Sorting throws for an unknown name before `set` is called, so a refused order leaves the
    // catalog as it was.
    run: ({ widgets: { types } }, { orderedTypeNames }) =>
      types.set(reorderPresenterCatalog(types.get(), orderedTypeNames)),
    echoed: true,
  },
  'presenter.switchProfile': { run: (hub, { profile, name }) => hub.switchProfile({ profile, name }) },
  'presenter.persistence.clearProfile': { run: ({ persistence }, { profile }) => persistence.clearProfile(profile) },
  'presenter.windows.move': {
    ...onWindow('move', ({ x, y, boundaryMargin, animate }) => [{ x, y, boundaryMargin, animate }]),
    echoed: true,
  },
  'presenter.windows.resize': {
    ...onWindow('resize', ({ width, height, x, y, animate }) => [{ width, height, x, y, animate }]),
    echoed: true,
  },
  'presenter.windows.moveToTop': onWindow('moveToTop'),
  'presenter.windows.focus': onWindow('focus'),
  'presenter.windows.minimize': onWindow('minimize'),
  'presenter.windows.maximize': onWindow('maximize'),
  'presenter.windows.restore': onWindow('restore'),
  'presenter.windows.dock': onWindow('dock', ({ side, width, height, snapDistance }) => [
    { side, width, height, snapDistance },
  ]),
  'presenter.windows.undock': onWindow('undock'),
  'presenter.windows.setAlwaysOnTop': onWindow('setAlwaysOnTop', ({ alwaysOnTop, level, relativeLevel }) => [
    { alwaysOnTop, level, relativeLevel },
  ]),
  'presenter.windows.hide': onWindow('hide'),
  'presenter.windows.show': onWindow('show'),
  'presenter.windows.setOpacity': onWindow('setOpacity', ({ opacity }) => [opacity]),
  'presenter.windows.setFullscreen': onWindow('setFullscreen', ({ fullscreen }) => [fullscreen]),
  'presenter.windows.setTitle': onWindow('setTitle', ({ title }) => [title]),
  'presenter.windows.setIcon': onWindow('setIcon', ({ icon }) => [icon]),
  'presenter.windows.setError': onWindow('setError', ({ error }) => [error]),
  'presenter.windows.showSplash': onWindow('showSplash', ({ show }) => [show]),
};
