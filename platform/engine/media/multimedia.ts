import { Handle } from '../door/handle.ts';

/** The players of the sounds and films on the board. */
export class Multimedia extends Handle {}
