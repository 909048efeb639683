export * from './persistence-api.ts';
export * from './persistence-router.ts';
export * from './profiles.ts';
export * from './routed-backends.ts';
