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

/** The first frame of a video. */
export async function firstPictureOf(film: Blob): Promise<ImageBitmap> {
  const element = load('video', film);
  try {
    await loaded(element, HTMLMediaElement.HAVE_CURRENT_DATA);
    return await createImageBitmap(element);
  } finally {
    release(element);
  }
}
