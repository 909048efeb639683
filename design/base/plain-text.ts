import { Children, isValidElement, type ReactNode } from 'react';

/** Whether a node shows nothing. A zero shows. */
export function isBlank(node: ReactNode): boolean {
  return node === undefined || node === null || node === '' || typeof node === 'boolean';
}

/** What a reader sees of a node as one text, for labels and announcements. */
export function plainText(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (isValidElement<{ children?: ReactNode }>(node)) return plainText(node.props.children);
  if (Array.isArray(node)) return Children.toArray(node).map(plainText).filter(Boolean).join(' ');
  return '';
}
