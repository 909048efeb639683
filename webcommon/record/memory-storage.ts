/** A `Storage` that lasts as long as its page. As in a browser's storage, the keys are its properties, too. */
export function memoryStorage(): Storage {
  return Object.create(methods);
}

const methods = {
  get length(): number {
    return Object.keys(this).length;
  },
  key(index: number): string | null {
    return Object.keys(this)[index] ?? null;
  },
  getItem(this: Record<string, string>, key: string): string | null {
    return Object.hasOwn(this, key) ? this[key]! : null;
  },
  setItem(this: Record<string, string>, key: string, value: string): void {
    Object.defineProperty(this, key, { value: String(value), configurable: true, enumerable: true, writable: true });
  },
  removeItem(this: Record<string, string>, key: string): void {
    delete this[key];
  },
  clear(this: Record<string, string>): void {
    for (const key of Object.keys(this)) delete this[key];
  },
};
