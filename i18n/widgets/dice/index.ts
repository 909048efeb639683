/*
 * Declares the dice widget's texts in the suite's languages, with a formatter hook typed by their
 * English ids.
 */
import { catalogFamily, type MessageCatalog, suiteLanguages, useFormatterOf } from '#i18n';
import english from './en.json';

export const diceMessages = catalogFamily({
  english,
  languages: suiteLanguages,
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
});

export const useFormatter = useFormatterOf<typeof diceMessages>;
