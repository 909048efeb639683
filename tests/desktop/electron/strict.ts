/** Members that still work after a window or a page was destroyed. */
const lasting: readonly string[] = [
  'isDestroyed',
  'id',
  'on',
  'once',
  'off',
  'emit',
  'removeListener',
  'then',
  'toJSON',
];

/**
 * Makes a missing member throw instead of being undefined, because the real module may have it.
 */
export function strict<Target extends object>(name: string, target: Target): Target {
  return new Proxy(target, {
    get(from, key) {
      const { isDestroyed } = from as { isDestroyed?: () => boolean };
      if (typeof key === 'string' && !lasting.includes(key) && isDestroyed?.call(from)) {
        throw new TypeError('Object has been destroyed');
      }
      if (key in from || typeof key === 'symbol' || key === 'then' || key === 'toJSON') {
        const value = Reflect.get(from, key, from);
        return typeof value === 'function' && !isClass(value) ? value.bind(from) : value;
      }
      throw new Error(`The stand-in for Electron has no ${name}.${key}`);
    },
  });
}

/** The members of a part of the stand-in may only be such as the real one has: anything else is a compile error. */
export type Only<Real, Part> = { [Name in keyof Part]: Name extends keyof Real ? Part[Name] : never };

function isClass(value: object): boolean {
  return /^class\b/.test(Function.prototype.toString.call(value));
}

export interface Cancelled {
  defaultPrevented: boolean;
  preventDefault(): void;
}

export function cancellable(): Cancelled {
  return {
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
}
