/** What the Revealer and the Spotlight have in common, and their remote-control surfaces too. */
export * from './canvas/focus-indicator.ts';
export * from './canvas/frame-task.ts';
export * from './canvas/glide.ts';
export * from './canvas/image-layer.ts';
export * from './canvas/input-mode.ts';
export * from './canvas/motion.ts';
export * from './canvas/overlay-canvas.tsx';
export * from './canvas/remote-emitter.ts';
export * from './canvas/tween.ts';
export * from './canvas/use-controller.ts';
export * from './canvas/use-surface-size.ts';
export * from './surface/fit-rect.ts';
export * from './surface/remote-surface.tsx';
export * from './surface/remote-surface-controller.ts';
