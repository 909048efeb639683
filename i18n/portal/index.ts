import { catalogFamily, type MessageCatalog, sharedLanguages, useFormatterOf } from '#i18n';
import type { tavloMessages } from '../design/index.ts';
import english from './en.json';

/** The texts of the frame around the micro-apps on the web. */
export const portalMessages = catalogFamily({
  english,
  languages: sharedLanguages,
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
  englishOnly: [
    ...(['button.save', 'button.remove', 'PORTAL_APP.LEARN', 'cookiesPolicy'] as const),
    ...(['generic.error.title', 'generic.error.message', 'loadData.error.title', 'loadData.error.message'] as const),
  ],
});

/** The frame draws with the component library, whose texts stand beside its own. */
export const useFormatter = useFormatterOf<typeof portalMessages | typeof tavloMessages>;
