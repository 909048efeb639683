import type { Level } from '#platform/shell';

/** What a window is in the suite; its place in the stack and the way of the focus follow from it. */
export type WindowRole = 'primary' | 'signin' | 'annotate' | 'overlay' | 'auxiliary' | 'guest';

/** Whether a window may get the focus back when the menu closes, or the application that was in front before. */
export type FocusReturn = 'eligible' | 'external';

export interface WindowPolicy {
  readonly mac: {
    readonly alwaysOnTop: false | Level;
    readonly visibleOnAllWorkspaces: boolean;
    readonly visibleOnFullScreen: boolean;
    readonly workspaceMode: 'panel' | 'window';
  };
  readonly win: {
    readonly alwaysOnTop: false | Level;
    /** Each window class sees to it when it creates its window. */
    readonly skipTaskbar: boolean;
  };
}

export const policies: Readonly<Record<WindowRole, WindowPolicy>> = {
  primary: onTop(90, 500, { skipTaskbar: false }),
  signin: ordinary(),
  annotate: onTop(86, 300, { skipTaskbar: true }),
  overlay: onTop(85, 300, { skipTaskbar: true }),
  auxiliary: ordinary(),
  guest: onTop(85, 300, { skipTaskbar: true }),
};

/** An ordinary window's policy while it lies above widgets, Spinner and Timer. */
export const raised: WindowPolicy = {
  mac: { ...policies.auxiliary.mac, alwaysOnTop: policies.annotate.mac.alwaysOnTop },
  win: { ...policies.auxiliary.win, alwaysOnTop: policies.annotate.win.alwaysOnTop },
};

export function defaultFocusReturn(role: WindowRole): FocusReturn {
  return role === 'guest' || role === 'auxiliary' ? 'eligible' : 'external';
}

function onTop(macLevel: number, winLevel: number, { skipTaskbar }: { skipTaskbar: boolean }): WindowPolicy {
  return {
    mac: {
      alwaysOnTop: { name: 'floating', relative: macLevel },
      visibleOnAllWorkspaces: true,
      visibleOnFullScreen: true,
      workspaceMode: 'panel',
    },
    win: { alwaysOnTop: { name: 'screen-saver', relative: winLevel }, skipTaskbar },
  };
}

function ordinary(): WindowPolicy {
  return {
    mac: { alwaysOnTop: false, visibleOnAllWorkspaces: false, visibleOnFullScreen: false, workspaceMode: 'window' },
    win: { alwaysOnTop: false, skipTaskbar: false },
  };
}
