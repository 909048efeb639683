/**
 * The next or previous sibling that can get the focus. Skips headings, dividers and disabled options. With `around` it
 * wraps around.
 */
export function neighbour(
  element: HTMLElement,
  direction: 'previous' | 'next',
  ends: 'stop' | 'around' = 'stop',
): HTMLElement | undefined {
  const siblings = [...(element.parentElement?.children ?? [])] as HTMLElement[];
  const at = siblings.indexOf(element);
  const after = siblings.slice(at + 1);
  const before = siblings.slice(0, at);
  const ahead = direction === 'next' ? after : before.reverse();
  const behind = direction === 'next' ? before : after.reverse();
  return [...ahead, ...(ends === 'around' ? behind : [])].find((sibling) => sibling.tabIndex >= 0);
}
