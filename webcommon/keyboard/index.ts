export * from './focus-order.ts';
export * from './focus-sentinel.ts';
export * from './focusable.ts';
export * from './key-events.ts';
export * from './option-lists.ts';
