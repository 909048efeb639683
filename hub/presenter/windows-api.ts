import type { Point, Size } from '#common';
import type { AlwaysOnTopOptions, DockOptions, MoveOptions, ResizeOptions, WidgetInstance } from '#hub';
import type { PresenterPort } from './presenter-port.ts';

/** The commands on a widget's window, with their arguments after the instance id. */
const commands = {
  move: (position: MoveOptions) => position,
  resize: (size: ResizeOptions) => size,
  moveToTop: () => ({}),
  focus: () => ({}),
  minimize: () => ({}),
  maximize: () => ({}),
  restore: () => ({}),
  dock: (dock: DockOptions) => dock,
  undock: () => ({}),
  setAlwaysOnTop: (options: AlwaysOnTopOptions) => options,
  hide: () => ({}),
  show: () => ({}),
  setOpacity: (opacity: number) => ({ opacity }),
  setFullscreen: (fullscreen: boolean) => ({ fullscreen }),
  setTitle: (title: string) => ({ title }),
  setIcon: (icon: string) => ({ icon }),
  setError: (error: unknown) => ({ error }),
  showSplash: (show: boolean) => ({ show }),
};

type WindowCommands = {
  [Name in keyof typeof commands]: (instanceId: string, ...args: Parameters<(typeof commands)[Name]>) => Promise<void>;
};

export interface WindowsApi extends WindowCommands {
  /** Applies a gesture to the presenter's copy at once, before the hub is told. */
  applyGesture(instanceId: string, patch: Partial<WidgetInstance>): void;
  /** Ends a drag. The new position is also set in the presenter's copy, because the hub doesn't send it back. */
  settleMove(instanceId: string, x: number, y: number): Promise<void>;
  settleResize(instanceId: string, size: ResizeOptions & Size): Promise<void>;
}

export function createWindowsApi({ state, invoke }: PresenterPort): WindowsApi {
  const entries = Object.entries(commands).map(([name, fieldsOf]) => {
    const command = async (instanceId: string, ...args: unknown[]) => {
      const fields = (fieldsOf as (...args: unknown[]) => object)(...args);
      await invoke(`presenter.windows.${name}`, { ...fields, instanceId });
    };
    return [name, command];
  });
  const api = Object.fromEntries(entries) as WindowCommands;

  const applyGesture = (instanceId: string, patch: Partial<WidgetInstance>) =>
    state.updateState(({ widgets }) => {
      const widget = widgets.find((candidate) => candidate.instanceId === instanceId);
      if (widget) Object.assign(widget, patch);
    });

  return {
    ...api,
    applyGesture,
    settleMove(instanceId, x, y) {
      const position: Point = { x, y };
      applyGesture(instanceId, { position });
      return api.move(instanceId, position);
    },
    settleResize(instanceId, options) {
      const size: Size = { width: options.width, height: options.height };
      applyGesture(instanceId, { size });
      return api.resize(instanceId, options);
    },
  };
}
