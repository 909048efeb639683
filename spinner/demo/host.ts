import type { Deskhost } from '#bridge';
import { type AppMessage, AppMessageType, type HostMessage, SignInStatus } from '#common';

/**
 * Stands in for the suite around one Spinner: `?locale=ar` and `?windows=4` say what it tells, `?signed-out` that nobody
 * is signed in. Test runs read what it heard, and speak as the suite does.
 */
const asked = new URLSearchParams(location.search);
const heard: AppMessage[] = [];
let engagement: Record<string, unknown> = JSON.parse(sessionStorage.getItem('engagement') ?? '{}');

const frame = document.createElement('iframe');
frame.name = 'Spinner';
const tell = (message: HostMessage) => frame.contentWindow!.postMessage(message, location.origin);

function store(patch: string): void {
  engagement = { ...engagement, ...JSON.parse(patch) };
  sessionStorage.setItem('engagement', JSON.stringify(engagement));
}

const bridge: Partial<Deskhost> = {
  getSignInStatus: async () => ({ signedIn: !asked.has('signed-out') }),
  getWidgetConfig: async () => ({ QUILVANE_API_DOMAIN: location.origin, QUILVANE_API_KEY: 'demo' }),
  getWidgetWindowIds: () => tell({ type: AppMessageType.GetWindowIds, windowId: 1, idList: [1] }),
  secureStorageAction: async () => JSON.stringify(engagement),
  updateSpinnerSecureStorage: store,
  trackTelemetryEvent: () => {},
};

function tellCounts(spinnerCount = Number(asked.get('windows') ?? 1)): void {
  const counts = { spinnerCount, spinnerMaxCount: 4, timerCount: 0, timerMaxCount: 4 };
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
frame.src = '../spinner.html';
document.body.append(frame);
