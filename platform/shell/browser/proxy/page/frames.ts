import { isExternal, shellPath } from '#platform/shell/wire';

/**
 * Sends frames inside a page from outside through the proxy: their first load triggers no navigation event in the page.
 */
export function proxyFrames(): void {
  const lead = (frame: HTMLIFrameElement) => {
    const url = URL.canParse(frame.src) ? new URL(frame.src) : undefined;
    if (url && isExternal(url)) frame.src = `${shellPath}go?to=${encodeURIComponent(url.href)}`;
  };
  new MutationObserver((changes) => {
    for (const { type, target, addedNodes } of changes) {
      if (type === 'attributes') {
        if (target instanceof HTMLIFrameElement) lead(target);
        continue;
      }
      for (const node of addedNodes) {
        if (node instanceof HTMLIFrameElement) lead(node);
        else if (node instanceof Element) for (const frame of node.querySelectorAll('iframe')) lead(frame);
      }
    }
  }).observe(document, { subtree: true, childList: true, attributes: true, attributeFilter: ['src'] });
}
