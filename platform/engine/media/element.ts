type MediaType = 'audio' | 'video';

/** An element on no page that begins to load a file. `release` must follow. */
export function load<Type extends MediaType>(type: Type, file: Blob): HTMLElementTagNameMap[Type] {
  const element = document.createElement(type);
  element.src = URL.createObjectURL(file);
  element.muted = true;
  element.setAttribute('playsinline', '');
  element.preload = 'auto';
  element.load();
  return element;
}

/** Resolves once an element has got so far with its loading, and rejects when it can't. */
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

/** Tells of every picture that a film or a camera shows, until the signal. */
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
  // Only this lets go of what the element has read.
  element.load();
  URL.revokeObjectURL(address);
}

/** What a film shows before anybody plays it. */
export async function firstPictureOf(film: Blob): Promise<ImageBitmap> {
  const element = load('video', film);
  try {
    await loaded(element, HTMLMediaElement.HAVE_CURRENT_DATA);
    return await createImageBitmap(element);
  } finally {
    release(element);
  }
}
