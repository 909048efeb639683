export * from './desktop-start.ts';
export * from './loading-status.tsx';
export * from './micro-app-page.tsx';
export * from './use-app-counts.ts';
