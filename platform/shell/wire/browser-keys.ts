interface KeyPress {
  key: string;
  code: string;
  ctrlKey: boolean;
  metaKey: boolean;
}

/**
 * Whether a browser would reload or close its page, and with it the whole desktop: F5, Ctrl+R and Ctrl+W. Clickers and
 * slide programs start a presentation with F5.
 */
export function endsBrowserPage({ key, code, ctrlKey, metaKey }: KeyPress): boolean {
  if (key === 'F5') return true;
  // On a keyboard with other letters, browsers go by the position of the key.
  const letter = /^[a-z]$/i.test(key) ? key.toLowerCase() : code.replace('Key', '').toLowerCase();
  return (ctrlKey || metaKey) && (letter === 'r' || letter === 'w');
}
