export * from './use-deskhost-message-hooks.ts';
export * from './use-feature-flags.ts';
export * from './use-localization.ts';
export * from './use-native-messages.ts';
export * from './use-sign-in-status.ts';
