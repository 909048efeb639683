/**
 * Reports the document's colour scheme. A frame is transparent only while its element has the same one as the document
 * in it, so the screen has to follow.
 */
export function reportColorScheme(tell: (scheme: string) => void): void {
  let last = 'normal';
  let waiting = false;
  const check = () => {
    waiting = false;
    const { colorScheme } = getComputedStyle(document.documentElement);
    const byMeta = document.querySelector<HTMLMetaElement>('meta[name="color-scheme"]')?.content;
    const scheme = colorScheme === 'normal' && byMeta ? byMeta : colorScheme;
    if (scheme !== last) tell(scheme);
    last = scheme;
  };
  // In the next animation frame, when the browser computes the styles anyway.
  const soon = () => {
    if (!waiting) requestAnimationFrame(check);
    waiting = true;
  };
  new MutationObserver(soon).observe(document.documentElement, { attributes: true });
  new MutationObserver(soon).observe(document.head, { childList: true });
  window.addEventListener('load', soon);
}
