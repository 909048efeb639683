import { startTransition, useEffect, useState } from 'react';

/**
 * False until the page has shown its content for the first time. Whatever is closed until then, such as dialogs, can be
 * drawn afterwards.
 */
export function useIsDrawn(hasContent: boolean): boolean {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => (hasContent ? afterNextFrame(() => startTransition(() => setDrawn(true))) : undefined), [hasContent]);
  return isDrawn;
}

/** Calls a function after the browser has drawn what has just changed. Call the returned function to prevent that. */
export function afterNextFrame(act: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(act);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
