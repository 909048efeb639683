export * from './desktop-start.ts';
export type { HostState } from './host-state.ts';
export * from './micro-app-page.tsx';
