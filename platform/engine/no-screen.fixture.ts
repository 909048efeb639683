import { vi } from 'vitest';

/** Lets boards run where there is no page: whatever they paint goes nowhere. */
export function runWithoutScreen(): void {
  const context: unknown = new Proxy(() => {}, { get: () => context, apply: () => context, set: () => true });
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }), getElementById: () => null });
  vi.stubGlobal('HTMLCanvasElement', class {});
  vi.stubGlobal('devicePixelRatio', 1);
  vi.stubGlobal('requestAnimationFrame', () => 0);
  vi.stubGlobal('cancelAnimationFrame', () => {});
}
