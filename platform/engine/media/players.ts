import type { Remover } from '#common';

/** State of a sound's or video's playback from one moment on. */
export interface Playing {
  /** Id of the object. */
  readonly id: string;
  readonly isPlaying: boolean;
  /** Position in the file (seconds). */
  readonly time: number;
  /** From 0 to 1. */
  readonly volume: number;
}

/** The players of a project, as a recording captures and controls them. */
export interface Players {
  /** Reports everything that the user does with a player, and when one reaches its end. */
  subscribe(listener: (playing: Playing) => void): Remover;
  /** States of the players that the user has open. */
  current(): Playing[];
  /**
   * Lets a recording control the players, at a speed where 1 is normal. Subscribers aren't notified. This may be called
   * often: a player that is close to its target isn't disturbed. A time past the end of a looping video continues from
   * its beginning. Players that aren't in the list are reset. Without a list the user gets control again, with the
   * players as the recording left them.
   */
  show(all: readonly Playing[] | undefined, rate?: number): void;
}
