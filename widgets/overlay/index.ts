/** What the Revealer and the Spotlight have in common, and their remote-control surfaces too. */
export * from './canvas/focus-indicator.ts';
export * from './canvas/frame-task.ts';
export * from './canvas/glide.ts';
export * from './canvas/image-layer.ts';
export * from './canvas/motion.ts';
export * from './canvas/remote-emitter.ts';
