import { v4, v6 } from 'uuid';

/** Time-ordered, for frames and calls. */
export function generateUniversalUniqueId(): string {
  return v6();
}

let localIds = 0;

/** Unique in this process only. */
export function generateLocalUniqueId(prefix = 'id'): string {
  localIds += 1;
  return `${prefix}-${localIds}`;
}

/** For names that people may read in logs: a prefix and twice as many hexadecimal digits as bytes. */
export function generateRandomId(prefix: string, byteCount = 4): string {
  let digits = '';
  while (digits.length < byteCount * 2) digits += v4().replaceAll('-', '');
  return `${prefix}-${digits.slice(0, byteCount * 2)}`;
}
