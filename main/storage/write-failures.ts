import { Emitter } from '#common';

/** Reports when stored data could not be written. */
export const writeFailures = new Emitter<{ failed: [file: string, reason: string] }>();
