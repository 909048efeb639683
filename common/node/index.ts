export * from './file-names.ts';
export * from './held-files.ts';
export * from './process-mark.ts';
export * from './replace-file.ts';
export * from './served-files.ts';
