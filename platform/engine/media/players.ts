import type { Remover } from '#common';

/** How a sound or a film of the board is played, from a moment on. */
export interface Playing {
  /** The id of its object. */
  readonly id: string;
  readonly isPlaying: boolean;
  /** Where in its file it is (seconds). */
  readonly time: number;
  /** From 0 to 1. */
  readonly volume: number;
}

/** All players of a project, for whoever records what is done with them and plays it again. */
export interface Players {
  /** Tells of everything that the user does with a player, and of those that come to their end. */
  subscribe(listener: (playing: Playing) => void): Remover;
  /** How those stand that the user has open. */
  current(): Playing[];
  /**
   * While a recording shows the slide it says how the players stand, so many times as fast as usual; nobody is told of it.
   * It may say so as often as it likes: a player that is about there already goes on undisturbed. A time past the end of a
   * film that repeats itself is counted from its beginning again. Players that it doesn't name are as if never opened.
   * Without a list they are the user's again, each where the recording has left it.
   */
  show(all: readonly Playing[] | undefined, rate?: number): void;
}
