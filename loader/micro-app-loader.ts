import { createStore } from 'zustand/vanilla';
import type { Deskhost } from '#bridge';
import {
  type AppCounts,
  type AppMessage,
  AppMessageType,
  type HostMessage,
  type MicroAppName,
  SignInStatus,
} from '#common';
import { getAppLocale } from '#i18n/suite';

export interface LoaderState {
  /** The app has reported that it is ready. Stays true if the app reloads, because it then shows itself again. */
  appLoaded: boolean;
  isAuthError: boolean;
  isAuthTimeout: boolean;
  isOffline: boolean;
}

/**
 * The app checks for this cookie to see whether there is a session. The main process adds the real one to its requests.
 */
const SESSION_COOKIE = 'XSRF-TOKEN=TESSAROHOST';

/** Loads a micro-app in a frame and forwards messages between it and the main process. */
export class MicroAppLoader {
  readonly app: MicroAppName;
  readonly frame: HTMLIFrameElement;
  readonly state = createStore<LoaderState>(() => ({
    appLoaded: false,
    isAuthError: false,
    isAuthTimeout: false,
    isOffline: false,
  }));
  readonly #deskhost: Deskhost;
  /** The latest window counts that arrived before the app was ready for them. */
  #cachedCounts: AppCounts | undefined;

  constructor(app: MicroAppName, deskhost: Deskhost) {
    this.app = app;
    this.#deskhost = deskhost;
    this.frame = createFrame(app);
    this.frame.addEventListener('load', () => this.#prepareFrame());
    this.state.subscribe((state) => {
      this.frame.className = classesOf('Loader-iframe', state);
    });
    window.addEventListener('message', ({ origin, source, data }) => {
      if (origin === location.origin && source === this.frame.contentWindow) this.handleWidgetMessage(data);
    });
    const { useWidgetListener: listenToHost } = deskhost;
    listenToHost((message) => this.handleTessaroMessage(message));
  }

  /** Handles a message from the app. */
  handleWidgetMessage(message: AppMessage): void {
    const { type, name } = message ?? {};
    switch (type) {
      case AppMessageType.OpenNew:
        this.#deskhost.openNewWidget(name);
        break;
      case AppMessageType.AppReady:
        this.#onAppLoaded(name);
        break;
      case AppMessageType.AppLocale:
        // This is the app's first message, long before the frame's `load` event.
        this.#prepareFrame();
        this.#tellApp({ type, locale: getAppLocale() });
        break;
      case AppMessageType.AuthError:
        this.state.setState({ isAuthError: true });
        break;
      case AppMessageType.QTSAuthTimeout:
        this.state.setState({ isAuthTimeout: true });
        break;
      case AppMessageType.Offline:
        this.state.setState({ isOffline: true });
        break;
      default:
        console.log('Message not supported', JSON.stringify(message));
    }
  }

  /**
   * Handles a message from the main process. Until the app has loaded, only messages that it needs for that are
   * forwarded.
   */
  handleTessaroMessage(message: HostMessage): void {
    const { appLoaded, isAuthTimeout } = this.state.getState();
    const hasSignedIn =
      message.type === AppMessageType.UserSignInStatus && message.signInStatus === SignInStatus.SUCCESS;
    if (isAuthTimeout && hasSignedIn) this.#loadAgain({ isAuthTimeout: false });
    else if (appLoaded) this.#tellApp(message);
    else if (message.type === AppMessageType.AppCounts) {
      const { type, timerCount, timerMaxCount, spinnerCount, spinnerMaxCount, idList } = message;
      this.#cachedCounts = { type, timerCount, timerMaxCount, spinnerCount, spinnerMaxCount, idList };
    } else if (message.type === AppMessageType.GetWindowIds) {
      const { type, windowId, triggerWindowId, idList } = message;
      this.#tellApp({ type, windowId, triggerWindowId, idList });
    }
  }

  tryAgain(): void {
    this.#loadAgain({ isAuthError: false, isOffline: false });
  }

  signIn(): void {
    this.#deskhost.signin();
  }

  openExternalLink(address: string): void {
    this.#deskhost.openExternalLink('main', address);
  }

  #onAppLoaded(name: string): void {
    this.state.setState({ appLoaded: true });
    if (this.#cachedCounts) this.#tellApp(this.#cachedCounts);
    else this.#deskhost.getWidgetMessages(name);
    this.#cachedCounts = undefined;
  }

  #loadAgain(state: Partial<LoaderState>): void {
    this.state.setState(state);
    this.frame.contentWindow?.location.reload();
  }

  #tellApp(message: HostMessage): void {
    this.frame.contentWindow?.postMessage(message, location.origin);
  }

  /** Redirects the app's console to the suite's log, and sets the session cookie. */
  #prepareFrame(): void {
    const { contentDocument, contentWindow } = this.frame;
    if (!contentDocument || !contentWindow) return;
    Object.assign((contentWindow as Window & typeof globalThis).console, this.#deskhost.logUtil);
    Object.defineProperty(contentDocument, 'cookie', { get: () => SESSION_COOKIE, set: () => {}, configurable: true });
  }
}

export function classesOf(element: 'Loader-iframe' | 'Loader-mask', state: LoaderState): string {
  const { isAuthTimeout, isAuthError, isOffline } = state;
  const modifiers = [
    isLoading(state) && 'loading',
    isAuthTimeout && 'timeout',
    isAuthError && 'error',
    isOffline && 'offline',
  ].filter((modifier) => modifier !== false);
  return [element, ...modifiers.map((modifier) => `${element}-${modifier}`)].join(' ');
}

export function isLoading(state: LoaderState): boolean {
  return !Object.values(state).includes(true);
}

function createFrame(app: MicroAppName): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  const attributes = {
    id: 'mIframe',
    name: app,
    title: app,
    width: '100%',
    height: '95%',
    class: 'Loader-iframe Loader-iframe-loading',
    referrerpolicy: 'strict-origin-when-cross-origin',
    sandbox: 'allow-same-origin allow-forms allow-scripts allow-downloads allow-storage-access-by-user-activation',
    allow: 'storage-access',
    src: `./${app.toLowerCase()}.html`,
  };
  for (const [name, value] of Object.entries(attributes)) frame.setAttribute(name, value);
  return frame;
}
