/**
 * Types `prefixer` as an Emotion plugin. The import stays inside, as a top-level one would make
 * this an augmentation.
 */
declare module 'stylis' {
  import type { StylisPlugin } from '@emotion/cache';
  export const prefixer: StylisPlugin;
}
