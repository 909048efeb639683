/** Formatted text: its record, and what is done with it. */
export * from './rich-text.ts';
