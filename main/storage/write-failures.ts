import { Emitter } from '#common';

/** Tells when something that the suite wanted to keep could not be written. */
export const writeFailures = new Emitter<{ failed: [file: string, reason: string] }>();
