export type { Slide } from './landing/landing-carousel.tsx';
export { type Landing, LandingPage } from './landing/landing-page.tsx';
export * from './loading-screen.tsx';
export * from './web-page.tsx';
export * from './web-start.ts';
