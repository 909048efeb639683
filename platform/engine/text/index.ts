/** Formatted text: its record, and what is done with it. */
export { isRichText } from './check.ts';
export * from './rich-text.ts';
export { readRtf } from './rtf-reader.ts';
export { writeRtf } from './rtf-writer.ts';
