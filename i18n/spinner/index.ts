/*
 * Declares the spinner's text family in the micro-app languages, with a formatter hook typed by
 * the English catalog's ids.
 */
import { catalogFamily, type MessageCatalog, microAppLanguages, useFormatterOf } from '#i18n';
import english from './en.json';

export const spinnerMessages = catalogFamily({
  english,
  languages: microAppLanguages,
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
});

export const useFormatter = useFormatterOf<typeof spinnerMessages>;
