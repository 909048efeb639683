/*
 * Declares the whiteboard's texts with a language list of its own, and types its ids and formatter
 * hook by the English catalog.
 */
import { catalogFamily, type MessageCatalog, type MessageIdOf, useFormatterOf } from '#i18n';
import english from './en.json';

export const whiteboardMessages = catalogFamily({
  english,
  languages: ['ar', 'de', 'en', 'es', 'fr', 'it', 'ja', 'pt'],
  files: import.meta.glob<MessageCatalog>(['./*.json', '!./en.json'], { import: 'default' }),
});

export type WhiteboardMessageId = MessageIdOf<typeof whiteboardMessages>;

export const useFormatter = useFormatterOf<typeof whiteboardMessages>;
