export * from './launch-corvela.ts';
export * from './third-party-app-manager.ts';
