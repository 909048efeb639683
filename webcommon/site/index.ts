export * from './loading-screen.tsx';
export * from './web-page.tsx';
export * from './web-start.ts';
