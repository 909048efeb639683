export * from './catalog-code.ts';
export { type CatalogFamily, catalogFamily, type Texts } from './catalog-family.ts';
export { createFormatter, type MessageCatalog } from './create-formatter.ts';
export type * from './formatter.ts';
export * from './formatter-provider.tsx';
export * from './languages.ts';
