export type * from './formatter.ts';
