export * from './catalog-code.ts';
export type { MessageCatalog } from './create-formatter.ts';
export type * from './formatter.ts';
export * from './formatter-provider.tsx';
export { getAppLocale, Locale } from './suite/locale.ts';
export * from './suite/localization-provider.tsx';
export * from './suite/messages.ts';
