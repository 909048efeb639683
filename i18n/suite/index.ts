export { Locale } from '../languages.ts';
export { getAppLocale } from './locale.ts';
export * from './localization-provider.tsx';
export * from './messages.ts';
