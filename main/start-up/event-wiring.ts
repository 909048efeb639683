import { IpcChannel, WindowEventChannel } from '#bridge';
import { SignInStatus } from '#common';
import { authRefreshService } from '../account/index.ts';
import { configStorage } from '../configuration/index.ts';
import { UserAgentHolder } from '../http/index.ts';
import { sendConsoleLine, WhiteboardCloseReason } from '../windows/index.ts';
import type { Components } from './components.ts';

/** What an event of one component leads to in the others. */
const rows: readonly ((components: Components) => void)[] = [
  ({ windowManager }) =>
    windowManager.on('window-created', ({ window }) => {
      if (window) UserAgentHolder.getInstance().userAgent = window.page.userAgent();
    }),
  ({ identityManager, windowManager }) => {
    identityManager.on('send-event', (...event) => windowManager.sendEvent(...event));
    identityManager.on('sign-in-status', (status) => {
      // A list with which a sign-in failed may be the reason, so the next one fetches it anew.
      if (status !== SignInStatus.SUCCESS) configStorage.updateModel({ tessaroConfigs: undefined });
      windowManager.onUserSignin(status);
    });
  },
  ({ windowManager }) =>
    authRefreshService.on('sign-in-again', () =>
      windowManager
        .createSigninWindowExpiredTokenPage()
        .catch((error) => console.error('The sign-in window could not follow the expired sign-in:', error)),
    ),
  ({ signOutManager, windowManager }) =>
    signOutManager.on('sign-out', () => {
      windowManager.onUserSignin(SignInStatus.SIGN_OUT);
      windowManager
        .redirectToSignInWindow(WhiteboardCloseReason.USER_SIGN_OUT)
        .catch((error) => console.error('The sign-in window could not follow the sign-out:', error));
    }),
  ({ featureFlagManager, windowManager }) =>
    featureFlagManager.on('feature-flag-changed', (feature, enabled) =>
      windowManager.sendEvent(WindowEventChannel.MENU, IpcChannel.FEATURE_FLAG_CHANGED, { feature, enabled }),
    ),
  ({ loginItemManager, windowManager }) =>
    loginItemManager.on('isFirstRun', (value) => sendConsoleLine(windowManager, `Application first run: ${value}`)),
];

export function wireEvents(components: Components): void {
  for (const wire of rows) wire(components);
}
