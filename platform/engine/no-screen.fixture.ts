import { vi } from 'vitest';

/** Lets boards run where there is no page: whatever they paint goes nowhere. */
export function runWithoutScreen(): void {
  const context: unknown = new Proxy(() => {}, {
    // Some reckon with what the context tells them.
    get: (_, name) => (name === Symbol.toPrimitive ? () => 1 : context),
    apply: () => context,
    set: () => true,
  });
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }), getElementById: () => null });
  vi.stubGlobal('HTMLCanvasElement', class {});
  vi.stubGlobal('Path2D', new Proxy(class {}, { construct: () => context as object }));
  vi.stubGlobal('devicePixelRatio', 1);
  vi.stubGlobal('requestAnimationFrame', () => 0);
  vi.stubGlobal('cancelAnimationFrame', () => {});
}
