// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import type { Deskhost } from '#bridge';
import type { HostMessage } from '#common';
import { classesOf, MicroAppLoader } from './micro-app-loader.ts';

/**
 * Only the timer count varies, so a test can tell older counts from newer ones.
 */
const counts = (timerCount: number) =>
  ({
    type: 'qvn.v1.appCounts',
    timerCount,
    timerMaxCount: 4,
    spinnerCount: 0,
    spinnerMaxCount: 4,
    idList: [3],
  }) as const;
const ids = { type: 'qvn.v1.windowIds', windowId: 3, triggerWindowId: undefined, idList: [3] } as const;
const status = (signInStatus: 'success' | 'sign-out') => ({ type: 'qvn.v1.userSignInStatus', signInStatus }) as const;

const deskhost = {
  openNewWidget: vi.fn(),
  getWidgetMessages: vi.fn(),
  signin: vi.fn(),
  logUtil: {},
  // Keeps the listener that the loader's constructor registers, so that tests can speak as the
  // main process.
  useWidgetListener: (listener: (message: HostMessage) => void) => {
    tellLoader = listener;
  },
};
let tellLoader: (message: HostMessage) => void;
let loader: MicroAppLoader;
/** The messages that the app has received. */
let heard: unknown[];
let reload: ReturnType<typeof vi.fn>;

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(console, 'log').mockReturnValue();
  // Loaders of earlier tests still listen on the window, but they ignore the new messages, whose
  // source isn't their own frame's window.
  loader = new MicroAppLoader('Timer', deskhost as unknown as Deskhost);
  heard = [];
  reload = vi.fn();
  // The frame is never added to the document, so it has no window of its own. The fake has just
  // what the loader uses to tell and reload an app.
  const app = { postMessage: (message: unknown) => heard.push(message), location: { reload } };
  Object.defineProperty(loader.frame, 'contentWindow', { value: app });
});

function say(type: string, { origin = location.origin, source = loader.frame.contentWindow } = {}): void {
  const event = new MessageEvent('message', { data: { type, name: 'Timer' }, origin });
  // Defined afterwards, because the constructor of MessageEvent accepts only real windows and
  // ports as a source.
  Object.defineProperty(event, 'source', { value: source });
  window.dispatchEvent(event);
}

// The second counts replace the first in the cache and lose their extra field. The early sign-out
// is dropped, not kept for later.
test('until an app has loaded, it gets only its ids; the newest counts follow afterwards', () => {
  tellLoader(counts(1));
  tellLoader({ ...counts(2), secret: 1 } as HostMessage);
  tellLoader(status('sign-out'));
  tellLoader(ids);
  expect(heard).toEqual([ids]);
  say('qvn.v1.appLoaded');
  expect(heard).toEqual([ids, counts(2)]);
  // The cached counts were sent, so there is no need to request them.
  expect(deskhost.getWidgetMessages).not.toHaveBeenCalled();
  tellLoader(status('sign-out'));
  expect(heard.at(-1)).toEqual(status('sign-out'));
});

test('if an app loads before the counts have arrived, the loader requests them again', () => {
  say('qvn.v1.appLoaded');
  expect(deskhost.getWidgetMessages).toHaveBeenCalledExactlyOnceWith('Timer');
});

// Each of the first two messages breaks one condition, the origin or the source, which shows that
// both are checked.
test("only messages from the app in the loader's frame are accepted", () => {
  say('qvn.v1.openNew', { origin: 'https://elsewhere.example' });
  say('qvn.v1.openNew', { source: window });
  expect(deskhost.openNewWidget).not.toHaveBeenCalled();
  say('qvn.v1.openNew');
  expect(deskhost.openNewWidget).toHaveBeenCalledExactlyOnceWith('Timer');
});

test('"Try again" after an error and a sign-in after a timeout each reload the app', () => {
  say('qvn.v1.authError');
  say('qvn.v1.authTimeout');
  // The order of the classes is fixed, whichever problem was reported first.
  expect(classesOf('Loader-mask', loader.state.getState())).toBe('Loader-mask Loader-mask-timeout Loader-mask-error');
  loader.tryAgain();
  // Trying again clears the error but not the timeout, which needs a sign-in.
  expect(loader.frame.className).toBe('Loader-iframe Loader-iframe-timeout');
  loader.signIn();
  expect(deskhost.signin).toHaveBeenCalledOnce();
  // Success clears the timeout and causes the second reload. The app never reported that it had
  // loaded, so the state is loading again.
  tellLoader(status('success'));
  expect(loader.frame.className).toBe('Loader-iframe Loader-iframe-loading');
  expect(reload).toHaveBeenCalledTimes(2);
});
