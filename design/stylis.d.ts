declare module 'stylis' {
  import type { StylisElement } from '@emotion/cache';
  export const DECLARATION: string;
  export function prefix(declaration: string, length: number, siblings: StylisElement[]): string;
}
