export * from './main-page.tsx';
