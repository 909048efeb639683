/**
 * Converts media inside a page, by FFmpeg's argument lists. The core calls the browser's own coders: it is small, and knows
 * the formats that they know.
 */
import coreAddress from './core/index.ts?worker&url';

export * from './transcoder.ts';
export { coreAddress };
