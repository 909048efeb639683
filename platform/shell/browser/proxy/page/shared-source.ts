import type { CaptureSourceId, FromFrame, ToFrame } from '#platform/shell/wire';

/** A film of this browser tab, which can be cut to a part of it. The type library doesn't know it yet. */
interface CuttableTrack extends MediaStreamTrack {
  cropTo(target: object): Promise<void>;
  restrictTo(target: object): Promise<void>;
}

type Shared = Extract<ToFrame, { tessaro: 'share' | 'share-ended' }>;

/** The screen's own page; the page itself soon finds no trace of it. */
const screen = window.top!;

/** The tab holds the whole desktop; a film of it is as sharp as the screen. */
const thisTab = { preferCurrentTab: true, selfBrowserSurface: 'include' };
const full = { width: { max: 7680 }, height: { max: 4320 } };

/** Films one display, or one window without what lies over it. The film ends with the window. */
export async function filmSource(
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

/** What the film must be cut to; nothing where the whole tab is right. */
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

/** Before the page's own listeners, which never see it. */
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

/** As when a system's window closes: nobody stops the film, and the page hears of its end. */
function end(track: MediaStreamTrack): void {
  if (track.readyState === 'ended') return;
  track.stop();
  track.dispatchEvent(new Event('ended'));
}
