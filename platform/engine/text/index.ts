/** Formatted text: its record, and what is done with it. */
export { isRichText } from './check.ts';
export { drawLines } from './draw.ts';
export { type FontFile, fonts, type OnMissingFont } from './fonts.ts';
export * from './layout.ts';
export * from './rich-text.ts';
export { readRtf } from './rtf-reader.ts';
export { writeRtf } from './rtf-writer.ts';
export * from './text-editor.ts';
