export * from './main-page.tsx';
export * from './stray-clicks.ts';
