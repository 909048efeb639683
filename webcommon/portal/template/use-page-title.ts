import { useEffect } from 'react';

const USUAL = 'Quilvane';

/** Names the browser's tab while a page is shown. */
export function usePageTitle(title = USUAL, keep = false): void {
  useEffect(() => {
    document.title = title;
  }, [title]);
  useEffect(
    () => () => {
      if (!keep) document.title = USUAL;
    },
    [keep],
  );
}
