export * from './input-select.tsx';
export type { TavloInputSelectProps } from './props.ts';
