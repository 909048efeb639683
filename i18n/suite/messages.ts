/*
 * Declares the texts of the suite's pages. The message ids and the formatter hook take their types
 * from the English catalog.
 */
import { catalogFamily, type MessageCatalog, type MessageIdOf, suiteLanguages, useFormatterOf } from '#i18n';
import english from './en.json';

export const suiteMessages = catalogFamily({
  english,
  languages: suiteLanguages,
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
});

export type SuiteMessageId = MessageIdOf<typeof suiteMessages>;

export const useFormatter = useFormatterOf<typeof suiteMessages>;
