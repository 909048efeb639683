export { AnnotateLayer } from './annotate-layer.ts';
