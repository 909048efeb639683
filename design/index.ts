import './fonts.ts';

export * from './classes.ts';
export * from './devices.ts';
export * from './direction.tsx';
export * from './element-id.ts';
export * from './focus-ring.ts';
export * from './local-theme.tsx';
export * from './tokens/colors.ts';
export * from './tokens/shadows.ts';
export * from './tokens/type-scale.ts';
export * from './typography.tsx';
