export * from './install-icon.tsx';
export { type Landing, LandingPage } from './landing/landing-page.tsx';
export * from './loading-screen.tsx';
export * from './use-page-events.ts';
export * from './web-page.tsx';
export * from './web-start.ts';
