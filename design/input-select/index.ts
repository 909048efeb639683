export * from './input-select.tsx';
export type { TavloInputSelectHandle, TavloInputSelectProps } from './props.ts';
