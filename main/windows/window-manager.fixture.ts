import { Emitter } from '#common';
import { FinishingJobs } from '../finishing/index.ts';
import { VersionManager } from '../versions/index.ts';
import type { Annotate, AnnotateEvents } from './annotate.ts';
import { createGovernance } from './governance/index.ts';
import { SuiteMembers } from './suite-members.ts';
import type { WindowManagerParts } from './window-manager.ts';

/** The window manager's dependencies, except the account. Annotate and the whiteboard are closed. */
export function windowManagerParts(): Omit<WindowManagerParts, 'identityManager' | 'signOutManager'> {
  return {
    governance: createGovernance(),
    members: new SuiteMembers(),
    annotate: closedAnnotate(),
    whiteboard: { window: undefined, handleToggleFullscreen() {}, refreshTuioBridgeFocus() {} },
    versionManager: new VersionManager(),
    finishingJobs: new FinishingJobs(),
    toggleDebugFeatureFlag() {},
  };
}

function closedAnnotate(): Annotate {
  return Object.assign(new Emitter<AnnotateEvents>(), {
    window: undefined,
    miniBarWindow: undefined,
    prepare() {},
    show() {},
    hide() {},
    closeMiniBar() {},
    whenClosed: async () => {},
    askToClose: async () => {},
    askToQuit: (quit: () => void) => quit(),
  });
}
