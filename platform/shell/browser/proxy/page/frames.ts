import { isExternal, shellPath } from '#platform/shell/wire';

/** Frames inside a page from outside go their first way without asking it, so the page leads them. */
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
