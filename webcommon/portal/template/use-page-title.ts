import { useEffect } from 'react';

const USUAL = 'Quilvane';

/** Sets the browser's title while a page is shown. */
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
