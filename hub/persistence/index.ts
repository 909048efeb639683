export * from './file-hub-backend.ts';
