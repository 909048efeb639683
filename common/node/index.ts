export * from './file-names.ts';
export * from './locked-files.ts';
export * from './loopback-server.ts';
export * from './process-mark.ts';
export * from './replace-file.ts';
export * from './served-files.ts';
export * from './uncaught-errors.ts';
