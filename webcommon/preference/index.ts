export * from './cloud-failure.ts';
export * from './identity-web-api.ts';
