import type { CaptureSourceId, FromFrame, ToFrame } from '#platform/shell/wire';

/** A film of this browser tab, which can be cut to a part of it. The type library doesn't know it yet. */
export interface CuttableTrack extends MediaStreamTrack {
  cropTo(target: object): Promise<void>;
  restrictTo(target: object): Promise<void>;
}

type Shared = Extract<ToFrame, { tessaro: 'share' | 'share-ended' }>;

/** The screen's own page; the page itself soon finds no trace of it. */
const screen = window.top!;

/** Cuts a film of the whole tab to one display, or to one window without what lies over it. */
export async function cutTo(track: CuttableTrack, source: CaptureSourceId): Promise<void> {
  const target = await new Promise<object>((resolve, reject) => {
    listen(source, (message) => {
      if (message.tessaro === 'share') resolve(message.target);
      else {
        reject(new DOMException('What was to be shared is gone', 'NotFoundError'));
        end(track);
      }
    });
    screen.postMessage({ tessaro: 'share', source } satisfies FromFrame, '*');
  });
  if (source.startsWith('window:')) await track.restrictTo(target);
  else await track.cropTo(target);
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
