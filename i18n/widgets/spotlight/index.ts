/*
 * Declares the spotlight widget's texts, which list English as their only language, and their
 * typed formatter hook.
 */
import { catalogFamily, type MessageCatalog, useFormatterOf } from '#i18n';
import english from './en.json';

export const spotlightMessages = catalogFamily({
  english,
  languages: ['en'],
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
});

export const useFormatter = useFormatterOf<typeof spotlightMessages>;
