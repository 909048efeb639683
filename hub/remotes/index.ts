export type { ByteLane } from './byte-lane.ts';
export type * from './connection-broker.ts';
export type * from './peer-connection.ts';
export * from './remotes-capability.ts';
export * from './remotes-manager.ts';
export { ServerWsPeerTransport } from './server-ws-peer-transport.ts';
export type * from './session-arguments.ts';
export type * from './session-status.ts';
