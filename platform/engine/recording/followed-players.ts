import type { Playing } from '../media/players.ts';
import type { RecordedEvent } from '../records/index.ts';

/** Nobody plays more at once. */
const mostPlaying = 50;

/** Knows at every source frame which sounds and films of the board play, and how far they are. */
export class FollowedPlayers {
  readonly #framesPerSecond: number;
  readonly #playing = new Map<string, { player: Playing; since: number }>();

  constructor(framesPerSecond: number) {
    this.#framesPerSecond = framesPerSecond;
  }

  /** What was recorded elsewhere goes on from here. */
  enter(frame: number): void {
    for (const entry of this.#playing.values()) entry.since = frame;
  }

  follow({ player, changes }: Pick<RecordedEvent, 'player' | 'changes'>, frame: number): void {
    if (player?.isPlaying && this.#playing.size < mostPlaying) this.#playing.set(player.id, { player, since: frame });
    else if (player) this.#playing.delete(player.id);
    for (const change of changes) if (change.type === 'remove') this.#playing.delete(change.id);
  }

  leave(frame: number): Playing[] {
    for (const entry of this.#playing.values()) {
      const { player, since } = entry;
      entry.player = { ...player, time: player.time + (frame - since) / this.#framesPerSecond };
      entry.since = frame;
    }
    return [...this.#playing.values()].map(({ player }) => player);
  }
}
