export type { MessageCatalog } from './create-formatter.ts';
export type * from './formatter.ts';
export * from './formatter-provider.tsx';
