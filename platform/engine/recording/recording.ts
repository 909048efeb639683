import { Handle } from '../door/handle.ts';

/** Records what happens on a slide with the voice, and plays it. */
export class Recording extends Handle {}
