import type { Level } from '#platform/shell';

/** A window's purpose, which determines its level and how it takes part in the focus. */
export type WindowRole = 'primary' | 'signin' | 'annotate' | 'overlay' | 'auxiliary' | 'guest';

/**
 * Who may get the focus when the menu closes: this window ("eligible"), or the application that was in front before.
 */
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
    /** Not applied here: each window class sets this when it creates its window. */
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

/** The policy that puts an ordinary window above widgets, Spinner and Timer. */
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
