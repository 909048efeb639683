import { Handle } from '../door/handle.ts';

/** What a recording consists of, stretch by stretch. */
export class Tracks extends Handle {}
