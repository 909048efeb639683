import { Handle } from '../door/handle.ts';

/** Changes what was recorded. */
export class TrackEditor extends Handle {}
