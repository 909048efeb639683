export * from './widget-locale-provider.tsx';
