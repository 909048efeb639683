/** What a page in a web view says to the program around it. */
export type Said =
  | { say: 'ready' }
  | { say: 'call'; id: number; plugin: string; operation: string; given: object }
  | { say: 'listen'; id: number; plugin: string; event: string }
  | { say: 'unlisten'; id: number }
  /** The web view sees every touch before the page does. */
  | { say: 'press' }
  /** A finger that is held moves, in pixels since it came down. */
  | { say: 'drag'; right: number; down: number }
  | { say: 'release' }
  /** To the whiteboard app's own bridge, as it came: a text or a record. */
  | { say: 'post'; posted: unknown };

/** What the program says to the page. */
export type Told =
  | { tell: 'answer'; id: number; answer: object }
  | { tell: 'failure'; id: number; reason: string }
  | { tell: 'event'; id: number; event: object }
  /** Raises an event on the page's window, without more. */
  | { tell: 'raise'; name: string }
  /** Calls a function that the page has put on its window. */
  | { tell: 'run'; name: string }
  /** Brings the page a message as if it had sent it itself. */
  | { tell: 'deliver'; message: object };
