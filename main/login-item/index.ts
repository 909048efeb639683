export * from './login-item-manager.ts';
export * from './open-at-login.ts';
