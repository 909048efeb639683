import { v4, v6 } from 'uuid';

/** Returns a unique, time-ordered id, for frames and calls. */
export function generateUniversalUniqueId(): string {
  return v6();
}

let localIds = 0;

/** Returns an id that is unique in this process only. */
export function generateLocalUniqueId(prefix = 'id'): string {
  localIds += 1;
  return `${prefix}-${localIds}`;
}

/** Returns a readable id for logs: a prefix, and two hexadecimal digits for each byte. */
export function generateRandomId(prefix: string, byteCount = 4): string {
  let digits = '';
  while (digits.length < byteCount * 2) digits += v4().replaceAll('-', '');
  return `${prefix}-${digits.slice(0, byteCount * 2)}`;
}
