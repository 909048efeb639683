import type { FromPage } from '#platform/shell/wire';

/** Reports when the document starts and has finished loading, and every later change of its address and title. */
export function reportAddressAndTitle(tell: (message: FromPage) => void): void {
  const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  tell({ type: 'started', url: location.href, title: document.title, status: navigation?.responseStatus });
  // After the page's own listeners, so that their work is done when the main process is told.
  window.addEventListener('load', () => {
    setTimeout(() => tell({ type: 'loaded', url: location.href, title: document.title }));
  });

  let url = location.href;
  const checkAddress = () => {
    if (location.href === url) return;
    url = location.href;
    tell({ type: 'url', url });
  };
  // Not every browser emits events for addresses that a script sets.
  window.navigation?.addEventListener('currententrychange', checkAddress);
  window.addEventListener('hashchange', checkAddress);
  window.addEventListener('popstate', checkAddress);

  let title = document.title;
  new MutationObserver(() => {
    if (document.title === title) return;
    title = document.title;
    tell({ type: 'title', title });
  }).observe(document.head, { childList: true, characterData: true, subtree: true });
}
