export * from './presets-popover.tsx';
