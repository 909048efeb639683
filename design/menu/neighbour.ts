/**
 * The element before or after one in its parent that can take the focus: headings, lines and disabled options are
 * passed over. `around` goes on from the other end.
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
