import type { FromPage } from '#platform/shell/wire';

/** Tells of the document's start and end of loading, and of every later change of its address and title. */
export function reportAddressAndTitle(tell: (message: FromPage) => void): void {
  tell({ type: 'started', url: location.href, title: document.title });
  // After the page's own listeners, so that what they set up stands when the main process hears of it.
  window.addEventListener('load', () => {
    setTimeout(() => tell({ type: 'loaded', url: location.href, title: document.title }));
  });

  let url = location.href;
  const checkAddress = () => {
    if (location.href === url) return;
    url = location.href;
    tell({ type: 'url', url });
  };
  // Not every browser tells of the addresses that a script writes.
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
