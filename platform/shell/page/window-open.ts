import type { PageEvent } from './page-observer.ts';

/** Prevents the page from opening windows. Each attempt is reported instead, whether by script or by a link. */
export function interceptWindowOpen(report: (pageEvent: PageEvent) => void): void {
  const ask = (url: string | URL, name: string) =>
    report({ tessaro: 'window-open', url: url === '' ? 'about:blank' : new URL(url, document.baseURI).href, name });

  const original = window.open;
  window.open = (url = '', target = '_blank', features) => {
    if (staysHere(target)) return original.call(window, url, isWindowItself(target) ? '_self' : target, features);
    ask(url, target === '_blank' ? '' : target);
    return null;
  };

  const onClick = (event: MouseEvent) => {
    const link = event.composedPath().find(isLink);
    if (!link || event.button > 1) return;
    const name = link.target || document.querySelector<HTMLBaseElement>('base[target]')?.target || '_self';
    const wantsWindow = !staysHere(name) || event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!wantsWindow || link.hasAttribute('download')) return;
    afterListeners(event, () => ask(link.href, name.startsWith('_') ? '' : name));
  };
  window.addEventListener('click', onClick, true);
  window.addEventListener('auxclick', onClick, true);
}

/**
 * Prevents the browser's default action, and runs `action` instead unless the page prevents it too. The page's
 * listeners run after this one and may stop the event, so its `preventDefault` is replaced by one that records the
 * call.
 */
function afterListeners(event: Event, action: () => void): void {
  let prevented = false;
  event.preventDefault();
  Object.defineProperty(event, 'defaultPrevented', { get: () => prevented });
  event.preventDefault = () => {
    prevented = true;
  };
  setTimeout(() => {
    if (!prevented) action();
  });
}

function staysHere(target: string): boolean {
  if (isWindowItself(target)) return true;
  return [...document.querySelectorAll('iframe')].some((frame) => frame.name === target);
}

/** Whether a link's target is the window itself. A frame in the page may not replace it either. */
function isWindowItself(target: string): boolean {
  return ['_self', '_parent', '_top'].includes(target.toLowerCase());
}

function isLink(target: EventTarget): target is HTMLAnchorElement {
  return (target instanceof HTMLAnchorElement || target instanceof HTMLAreaElement) && target.href !== '';
}
