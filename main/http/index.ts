export * from './exchange.ts';
export * from './http-client.ts';
export * from './http-error.ts';
export * from './jwt.ts';
export * from './user-agent-holder.ts';
