import type { MessageIdOf } from '../formatter.ts';
import type { suiteMessages } from './messages.ts';

export { Locale } from '../languages.ts';
export { getAppLocale } from './locale.ts';
export * from './localization-provider.tsx';
export * from './messages.ts';
export type SuiteMessageId = MessageIdOf<typeof suiteMessages>;
