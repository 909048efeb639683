import { useEffect, useState } from 'react';
import { VisuallyHidden } from '#design';

/** How long a text has to stay the same before it is announced. */
const pause = 1000;

/** Tells screen readers a text that may change many times in a row, once it has stopped changing. The first one is silent. */
export function SettledStatus({ text }: { text: string }) {
  const [settled, setSettled] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), pause);
    return () => clearTimeout(timer);
  }, [text]);
  return <VisuallyHidden role="status">{settled}</VisuallyHidden>;
}
