export * from './main-page.tsx';
export * from './mode-name.ts';
