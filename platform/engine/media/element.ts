type MediaType = 'audio' | 'video';

/** Creates an element outside the page that begins to load a file. Call `release` when done. */
export function load<Type extends MediaType>(type: Type, file: Blob): HTMLElementTagNameMap[Type] {
  const element = document.createElement(type);
  element.src = URL.createObjectURL(file);
  element.muted = true;
  element.setAttribute('playsinline', '');
  element.preload = 'auto';
  element.load();
  return element;
}

/** Resolves when an element has reached a ready state. Rejects if the file can't be loaded. */
export function loaded(element: HTMLMediaElement, readyState: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const listeners = new AbortController();
    const check = () => {
      if (element.readyState < readyState && !element.error) return;
      listeners.abort();
      if (element.error) reject(element.error);
      else resolve();
    };
    for (const type of ['loadedmetadata', 'loadeddata', 'canplay', 'error']) {
      element.addEventListener(type, check, { signal: listeners.signal });
    }
    check();
  });
}

/** Calls back for every new frame of a video or camera, until the signal is aborted. */
export function eachPicture(element: HTMLVideoElement, end: AbortSignal, painted: () => void): void {
  element.requestVideoFrameCallback(() => {
    if (end.aborted) return;
    painted();
    eachPicture(element, end, painted);
  });
}

export function release(element: HTMLMediaElement): void {
  const address = element.src;
  element.pause();
  element.removeAttribute('src');
  // Only this frees the data that the element has loaded.
  element.load();
  URL.revokeObjectURL(address);
}

/** The frame of a video at a time in seconds. */
export async function pictureOf(film: Blob, time: number): Promise<ImageBitmap> {
  const element = load('video', film);
  try {
    await loaded(element, HTMLMediaElement.HAVE_CURRENT_DATA);
    if (time > 0) await seek(element, time);
    return await createImageBitmap(element);
  } finally {
    release(element);
  }
}

/** Resolves when an element shows its frame at a time. Rejects if that can't be decoded. */
function seek(element: HTMLMediaElement, time: number): Promise<void> {
  return new Promise((resolve, reject) => {
    element.addEventListener('seeked', () => resolve(), { once: true });
    element.addEventListener('error', () => reject(element.error), { once: true });
    element.currentTime = time;
  });
}
