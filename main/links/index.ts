export * from './external-links.ts';
