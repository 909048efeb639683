import {
  catalogFamily,
  type FormatterOf,
  type MessageCatalog,
  type MessageOf,
  sharedLanguages,
  useFormatterOf,
} from '#i18n';
import english from './en.json';

/** The texts of the component library, for the micro-apps. Other pages show each component's default text. */
export const tavloMessages = catalogFamily({
  english,
  languages: sharedLanguages,
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
});

export type TavloMessage = MessageOf<typeof tavloMessages>;
export type TavloFormatter = FormatterOf<typeof tavloMessages>;

export const useFormatter = useFormatterOf<typeof tavloMessages>;
