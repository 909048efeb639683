import { Children, isValidElement, type ReactNode } from 'react';

/** Whether a node renders nothing. Zero is rendered. */
export function isBlank(node: ReactNode): boolean {
  return node === undefined || node === null || node === '' || typeof node === 'boolean';
}

/** The text of a node and its children, for labels and announcements. */
export function plainText(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (isValidElement<{ children?: ReactNode }>(node)) return plainText(node.props.children);
  if (Array.isArray(node)) return Children.toArray(node).map(plainText).filter(Boolean).join(' ');
  return '';
}
