export * from './channel-names.ts';
export * from './deskhost.ts';
export * from './gate.ts';
export * from './objects.ts';
export * from './page-kinds.ts';
export * from './page-messages.ts';
export * from './table.ts';
