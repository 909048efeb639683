export * from './apps/app-name.ts';
export * from './apps/app-switcher-app.ts';
export * from './apps/org-permission.ts';
export type * from './session/portal-actions.ts';
export * from './session/portal-state.ts';
export type * from './session/user-profile.ts';
