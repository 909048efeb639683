/**
 * Converts media in a page, controlled by FFmpeg's arguments. The core uses the browser's own codecs: so it is small,
 * but limited to their formats.
 */
import coreAddress from './core/index.ts?worker&url';

export * from './transcoder.ts';
export { coreAddress };
