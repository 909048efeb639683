import type { CaptureSourceId, FromFrame, ToFrame } from '#platform/shell/wire';

/** The video track of a captured browser tab, which can be cropped. The type library doesn't have these methods yet. */
interface CuttableTrack extends MediaStreamTrack {
  cropTo(target: object): Promise<void>;
  restrictTo(target: object): Promise<void>;
}

type Shared = Extract<ToFrame, { tessaro: 'share' | 'share-ended' }>;

/** The screen's page. Kept here because `window.top` is hidden from the page's scripts afterwards. */
const screen = window.top!;

/** Captures the tab, because the whole desktop is drawn in it, at full resolution. */
const thisTab = { preferCurrentTab: true, selfBrowserSurface: 'include' };
const full = { width: { max: 7680 }, height: { max: 4320 } };

/** Captures one display, or one window without what lies over it. The capture ends when the window closes. */
export async function captureSource(
  source: CaptureSourceId,
  options: DisplayMediaStreamOptions | undefined,
  getDisplayMedia: MediaDevices['getDisplayMedia'],
): Promise<MediaStream> {
  const { target } = await askScreen(source);
  const video = typeof options?.video === 'object' ? { ...full, ...options.video } : full;
  const stream = await getDisplayMedia({ ...options, ...thisTab, video } as DisplayMediaStreamOptions);
  try {
    for (const track of stream.getVideoTracks() as CuttableTrack[]) {
      listen(source, ({ tessaro }) => tessaro === 'share-ended' && end(track));
      if (target && source.startsWith('window:')) await track.restrictTo(target);
      else if (target) await track.cropTo(target);
    }
    return stream;
  } catch (error) {
    for (const track of stream.getTracks()) track.stop();
    throw error;
  }
}

/** Asks the screen what to crop the capture to; undefined if the whole tab is right. */
function askScreen(source: CaptureSourceId): Promise<{ target: object | undefined }> {
  return new Promise((resolve, reject) => {
    listen(source, (message) => {
      if (message.tessaro === 'share') resolve(message);
      else reject(new DOMException('What was to be shared is gone', 'NotFoundError'));
    });
    screen.postMessage({ tessaro: 'share', source } satisfies FromFrame, '*');
  });
}

const listeners = new Map<CaptureSourceId, ((message: Shared) => void)[]>();

function listen(source: CaptureSourceId, listener: (message: Shared) => void): void {
  listeners.set(source, [...(listeners.get(source) ?? []), listener]);
}

/** Listens to the screen's messages about captures, and hides them from the page's own listeners. */
export function hearOfSharedSources(): void {
  window.addEventListener(
    'message',
    (event: MessageEvent<Shared>) => {
      if (event.source !== screen || !event.data?.tessaro?.startsWith('share')) return;
      event.stopImmediatePropagation();
      for (const listener of listeners.get(event.data.source) ?? []) listener(event.data);
      if (event.data.tessaro === 'share-ended') listeners.delete(event.data.source);
    },
    true,
  );
}

/**
 * Ends a capture as the browser does when a captured window closes: with an "ended" event, which `stop` doesn't cause.
 */
function end(track: MediaStreamTrack): void {
  if (track.readyState === 'ended') return;
  track.stop();
  track.dispatchEvent(new Event('ended'));
}
