export * from './account-api.ts';
export * from './auth-refresh-service.ts';
export * from './authorized-http-client.ts';
export * from './data-refresh-manager.ts';
export * from './identity-manager.ts';
export * from './sign-in-record.ts';
export * from './sign-out-manager.ts';
export * from './web-session.ts';
