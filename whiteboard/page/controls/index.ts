/** Controls for the page's bars. */
export * from './board-button.tsx';
export * from './choices.tsx';
export * from './color-choices.tsx';
export * from './glyph.tsx';
export * from './popup-button.tsx';
export * from './settled-status.tsx';
export * from './size-choices.tsx';
export * from './time-slider.tsx';
export * from './use-key-grid.ts';
