/**
 * Turns pointer, wheel and keyboard input into gestures. Create a `GestureManager` for an element, and add recognizers
 * to it.
 */
export * from './gesture.ts';
export * from './hover.ts';
export * from './input-sessions.ts';
export * from './keyboard.ts';
export * from './keys.ts';
export * from './listeners.ts';
export * from './manager.ts';
export * from './pointer-event.ts';
export * from './pointer-gesture.ts';
export * from './pointer-input.ts';
export * from './pointer-options.ts';
export * from './pointer-recognizer.ts';
export * from './points.ts';
export * from './presets.ts';
export * from './recognizer.ts';
export * from './target.ts';
export * from './vocabulary.ts';
export * from './wheel.ts';
