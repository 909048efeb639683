export * from './desktop-start.ts';
export * from './micro-app-page.tsx';
export * from './use-app-counts.ts';
