import { catalogFamily, type MessageCatalog, sharedLanguages, useFormatterOf } from '#i18n';
import type { tavloMessages } from '../design/index.ts';
import english from './en.json';

/** The texts of the page around the micro-apps on the web. */
export const portalMessages = catalogFamily({
  english,
  languages: sharedLanguages,
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
  englishOnly: [
    ...(['button.save', 'button.remove', 'PORTAL_APP.LEARN', 'cookiesPolicy'] as const),
    ...(['generic.error.title', 'generic.error.message', 'loadData.error.title', 'loadData.error.message'] as const),
  ],
});

/** Includes the texts of the component library, which the page uses. */
export const useFormatter = useFormatterOf<typeof portalMessages | typeof tavloMessages>;
