import type { Deskhost } from '#bridge';
import { type AppMessage, AppMessageType, type HostMessage, SignInStatus } from '#common';
import type { MicroApp } from '../micro-app.ts';
import './mock-suite.css';

/**
 * Replaces the suite around one window of a micro-app. `?locale=ar` and `?windows=4` set what it tells the app, and
 * `?signed-out` that no teacher is signed in. Tests can read the app's messages and send the suite's.
 */
export function mockSuite(name: MicroApp<object>['name'], page: string): void {
  const asked = new URLSearchParams(location.search);
  const heard: AppMessage[] = [];
  let engagement: Record<string, unknown> = JSON.parse(sessionStorage.getItem('engagement') ?? '{}');

  const frame = document.createElement('iframe');
  frame.name = name;
  const tell = (message: HostMessage) => frame.contentWindow!.postMessage(message, location.origin);

  function store(patch: string): void {
    engagement = { ...engagement, ...JSON.parse(patch) };
    sessionStorage.setItem('engagement', JSON.stringify(engagement));
  }

  const bridge: Partial<Deskhost> = {
    getSignInStatus: async () => ({ signedIn: !asked.has('signed-out') }),
    getWidgetConfig: async () => ({ QUILVANE_API_DOMAIN: location.origin, QUILVANE_API_KEY: 'demo' }),
    getWidgetWindowIds: () => tell({ type: AppMessageType.GetWindowIds, windowId: 1, idList: [1] }),
    secureStorageAction: async (_module, action, value) => {
      if (action === 'UPDATE') store(value);
      return JSON.stringify(engagement);
    },
    updateSpinnerSecureStorage: store,
    trackTelemetryEvent: () => {},
  };

  function tellCounts(count = Number(asked.get('windows') ?? 1)): void {
    const counts = { spinnerCount: count, spinnerMaxCount: 4, timerCount: count, timerMaxCount: 4 };
    tell({ type: AppMessageType.AppCounts, ...counts, idList: [1] });
  }

  window.addEventListener('message', ({ data }: MessageEvent<AppMessage>) => {
    heard.push(data);
    if (data.type === AppMessageType.AppLocale) tell({ type: data.type, locale: asked.get('locale') ?? 'en' });
    if (data.type === AppMessageType.AppReady) tellCounts();
  });

  Object.assign(window, {
    deskhost: bridge,
    heard,
    tellCounts,
    signOut: () => tell({ type: AppMessageType.UserSignInStatus, signInStatus: SignInStatus.SIGN_OUT }),
    stored: () => engagement,
  });
  frame.src = page;
  document.body.append(frame);
}
