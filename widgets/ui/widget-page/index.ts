export * from './widget-page.tsx';
