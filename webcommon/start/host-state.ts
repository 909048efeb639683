import type { HostMessage } from '#common';
import { AppMessageType, SignInStatus } from '#common';

/** What the host has told this window so far. */
export interface HostState {
  /** The suite's language. Its texts are at hand when it stands here. */
  currentLang?: string;
  windowId?: number;
  triggerWindowId?: number;
  /** The open windows of the app, the oldest first. */
  idList: readonly number[];
  /** The open windows of the app, and how many there may be. Both are 0 until the host has counted. */
  openWindows: number;
  maxWindows: number;
  /** Nothing is read from the cloud, and what changes is kept on this computer, until the page loads again. */
  isLocalOnlyMode: boolean;
}

export const initialHostState: HostState = { idList: [], openWindows: 0, maxWindows: 0, isLocalOnlyMode: false };

/** What a message changes. The language is no part of it: first its texts have to come. */
export function heard(message: HostMessage, appName: 'Spinner' | 'Timer'): Partial<HostState> {
  switch (message.type) {
    case AppMessageType.AppCounts: {
      const { spinnerCount, spinnerMaxCount, timerCount, timerMaxCount, idList } = message;
      return appName === 'Spinner'
        ? { openWindows: spinnerCount, maxWindows: spinnerMaxCount, idList }
        : { openWindows: timerCount, maxWindows: timerMaxCount, idList };
    }
    case AppMessageType.GetWindowIds: {
      const { windowId, triggerWindowId, idList } = message;
      return { windowId, triggerWindowId, idList };
    }
    case AppMessageType.UserSignInStatus:
      return message.signInStatus === SignInStatus.SIGN_OUT ? { isLocalOnlyMode: true } : {};
    default:
      return {};
  }
}
