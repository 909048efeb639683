export * from './portal-language-provider.tsx';
