import type { Playing } from '../media/players.ts';
import type { RecordedEvent } from '../records/index.ts';

/** Maximum number of sounds and videos that play at once. */
const maxPlaying = 50;

/** Tracks which sounds and videos play at each source frame, and their positions. */
export class FollowedPlayers {
  readonly #framesPerSecond: number;
  readonly #playing = new Map<string, { player: Playing; since: number }>();

  constructor(framesPerSecond: number) {
    this.#framesPerSecond = framesPerSecond;
  }

  /** Continues at another source frame. */
  enter(frame: number): void {
    for (const entry of this.#playing.values()) entry.since = frame;
  }

  follow({ player, changes }: Pick<RecordedEvent, 'player' | 'changes'>, frame: number): void {
    if (player?.isPlaying && this.#playing.size < maxPlaying) this.#playing.set(player.id, { player, since: frame });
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
