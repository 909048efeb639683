import { type Rect, withTimeout } from '#common';
import { element } from './element.ts';

/** A browser without a display, or one that asks a person who isn't there, never answers. */
const timeout = 10_000;

/** The browser's own bar slides away for so long. */
const barLeaves = 500;

let filmingUntil = 0;

/** While the browser shows its own bar for a film of this page, the page is a little smaller: nothing to follow. */
export function isFilming(): boolean {
  return performance.now() < filmingUntil;
}

/** What the browser films of this page: all of it, or one element without what lies over it. */
export interface Film {
  readonly video: HTMLVideoElement;
  /** Resolves when the video shows the page as it was at a time of this page's clock, or later. */
  reach(time: number): Promise<void>;
  /**
   * Films one element alone and answers where it lies in the video. While somebody else films this page too the browser
   * can't do that: then it is what can be seen of the element.
   */
  turnTo(subject: Element): Promise<Rect>;
}

/**
 * Films the page that this script runs in, with every frame in it. The browser asks the person, unless it was started with
 * `--auto-accept-this-tab-capture`, and shows a bar of its own meanwhile.
 */
export async function filmPage<Result>(work: (film: Film) => Promise<Result>): Promise<Result> {
  filmingUntil = Number.POSITIVE_INFINITY;
  try {
    return await film(work);
  } finally {
    filmingUntil = performance.now() + barLeaves;
    setTimeout(() => window.dispatchEvent(new Event('resize')), barLeaves + 50);
  }
}

async function film<Result>(work: (film: Film) => Promise<Result>): Promise<Result> {
  // As sharp as the page is drawn.
  const options = { video: { width: { max: 7680 }, height: { max: 4320 } }, preferCurrentTab: true };
  const stream = await soon(navigator.mediaDevices.getDisplayMedia(options)).catch((error: Error) => {
    const isTaken = error.name === 'NotReadableError';
    throw isTaken ? new Error('A part of the screen is being shared, and the browser films one part at a time') : error;
  });
  const [track] = stream.getVideoTracks() as Restrictable[];
  const removeHeartbeat = addHeartbeat(document.body);
  try {
    const video = element('video', { srcObject: stream, muted: true });
    await soon(video.play());
    await nextPicture(video);
    const turnTo = async (subject: Element) => {
      const removeOwn = addHeartbeat(subject);
      try {
        await soon(track!.restrictTo(await targetIn(subject, { alone: true })));
        await nextPicture(video);
        return { x: 0, y: 0, width: video.videoWidth, height: video.videoHeight };
      } catch {
        return onVideo(subject.getBoundingClientRect(), video);
      } finally {
        removeOwn();
      }
    };
    return await work({ video, turnTo, reach: (time) => pictureSince(video, time) });
  } finally {
    removeHeartbeat();
    for (const each of stream.getTracks()) each.stop();
  }
}

/** From the page's coordinates to the video's. Only the widths are compared: the browser's own bar takes height. */
export function onVideo({ x, y, width, height }: Rect, video: HTMLVideoElement): Rect {
  const scale = video.videoWidth / window.innerWidth;
  return { x: x * scale, y: y * scale, width: width * scale, height: height * scale };
}

/** The browser sends pictures only of what changes, so something must. Answers how to take it away. */
export function addHeartbeat(parent: Element): () => void {
  const heartbeat = element('i', { className: 'heartbeat' });
  parent.append(heartbeat);
  return () => heartbeat.remove();
}

/** What a film of this page can be cut to: an element without what lies over it, or the region that it takes. */
export function targetIn(subject: Element, { alone }: { alone: boolean }): Promise<object> {
  return (alone ? RestrictionTarget : CropTarget).fromElement(subject);
}

/** Not in the type library yet. */
interface Restrictable extends MediaStreamTrack {
  restrictTo(target: object | null): Promise<void>;
}
type TargetMaker = { fromElement(element: Element): Promise<object> };
declare const CropTarget: TargetMaker;
declare const RestrictionTarget: TargetMaker;

/** Pictures arrive some time after the browser has taken them. */
function pictureSince(video: HTMLVideoElement, time: number): Promise<void> {
  const reached = new Promise<void>((resolve) => {
    const look: VideoFrameRequestCallback = (now, { captureTime = now }) => {
      if (captureTime >= time) resolve();
      else video.requestVideoFrameCallback(look);
    };
    video.requestVideoFrameCallback(look);
  });
  return soon(reached);
}

function nextPicture(video: HTMLVideoElement): Promise<unknown> {
  return soon(new Promise((resolve) => video.requestVideoFrameCallback(resolve)));
}

function soon<Result>(work: Promise<Result>): Promise<Result> {
  return withTimeout(work, timeout, 'The browser gives no picture of this page');
}
