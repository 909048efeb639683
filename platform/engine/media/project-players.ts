import type { Remover } from '#common';
import type { Effect } from '../document/document.ts';
import type { Project } from '../project.ts';
import type { MediaRecord } from '../records/index.ts';
import type { Player, PlayerEvents } from './player.ts';
import type { Players, Playing } from './players.ts';

/** Makes the player of an object, or nothing as long as its file isn't there. */
export type CreatePlayer = (record: MediaRecord, events: PlayerEvents) => Player | undefined;

/** What is told of the players, for scripts. */
export interface PlayersListener {
  /** Another object is open, or one no longer. */
  opened(): void;
  /** One of those that are open plays otherwise, or is somewhere else in its file. */
  changed(id: string): void;
  failed(id: string, error: unknown): void;
}

interface Open {
  readonly player: Player;
  /** Its controls are on the screen, for the user has opened it. */
  isUsers: boolean;
}

/** So far from where it should be (seconds, at the usual pace) a player that goes on is left alone. */
const tolerance = 0.3;

/** The sounds and films of the slide in view that somebody has opened. All others show their first picture. */
export class ProjectPlayers implements Players {
  readonly #project: Project;
  readonly #create: CreatePlayer;
  readonly #listener: PlayersListener;
  readonly #open = new Map<string, Open>();
  readonly #subscribers = new Set<(playing: Playing) => void>();
  /** What a recording says that a player does, while it shows the slide. */
  #shown: ReadonlyMap<string, Playing> | undefined;
  #slide: string;
  readonly #unsubscribe: Remover;

  constructor(project: Project, create: CreatePlayer, listener: PlayersListener) {
    this.#project = project;
    this.#create = create;
    this.#listener = listener;
    this.#slide = project.slides.currentId;
    this.#unsubscribe = project.document.subscribe((_, effects) => this.#follow(effects));
  }

  /** The objects whose controls are to be seen. A recording that plays has all players for itself. */
  get ids(): string[] {
    if (this.#shown) return [];
    return [...this.#open].filter(([, { isUsers }]) => isUsers).map(([id]) => id);
  }

  get(id: string): Player | undefined {
    return this.#open.get(id)?.player;
  }

  /** Answers whether the object is one that plays, and its file is there. */
  open(id: string): boolean {
    const open = this.#make(id);
    if (!open || open.isUsers) return open !== undefined;
    open.isUsers = true;
    this.#listener.opened();
    return true;
  }

  /** Does something that the user wants, and tells of it. */
  change(id: string, change: (player: Player) => void): void {
    const player = this.#shown ? undefined : this.get(id);
    if (!player) return;
    change(player);
    this.#tell(id, player);
  }

  /** The object shows its first picture again, and is silent. */
  close(id: string): void {
    if (this.#shown || !this.#open.has(id)) return;
    this.change(id, (player) => {
      player.pause();
      player.time = 0;
    });
    this.#release(id);
    this.#listener.opened();
  }

  /** The user looks at another slide, where nothing of this one is heard. */
  refresh(): void {
    const { currentId } = this.#project.slides;
    if (currentId === this.#slide) return;
    this.#slide = currentId;
    const ids = [...this.#open.keys()];
    for (const id of ids) this.#release(id);
    if (ids.length > 0) this.#listener.opened();
  }

  subscribe(listener: (playing: Playing) => void): Remover {
    this.#subscribers.add(listener);
    return () => this.#subscribers.delete(listener);
  }

  show(all: readonly Playing[] | undefined, rate = 1): void {
    const wasShown = this.#shown !== undefined;
    this.#shown = all && new Map(all.map((playing) => [playing.id, playing]));
    if (this.#shown) {
      for (const id of [...this.#open.keys()]) if (!this.#shown.has(id)) this.#release(id);
      for (const playing of this.#shown.values()) this.#set(playing, rate);
    } else if (wasShown) {
      for (const open of this.#open.values()) {
        open.player.rate = 1;
        open.isUsers = true;
      }
    }
    if (wasShown !== (all !== undefined)) this.#listener.opened();
  }

  destroy(): void {
    this.#unsubscribe();
    for (const id of [...this.#open.keys()]) this.#release(id);
    this.#subscribers.clear();
  }

  #set({ id, isPlaying, time, volume }: Playing, rate: number): void {
    const player = this.#make(id)?.player;
    if (!player) return;
    const { duration } = player;
    const place = duration === 0 ? time : player.isLooping ? time % duration : Math.min(time, duration);
    const isPast = !player.isLooping && duration > 0 && time >= duration;
    const goesOn = isPlaying && !isPast;
    const isNear = Math.abs(player.time - place) < (goesOn && player.isPlaying ? tolerance * rate : 0.001);
    if (player.volume !== volume) player.volume = volume;
    if (player.rate !== rate) player.rate = rate;
    if (!isNear) player.time = place;
    if (goesOn !== player.isPlaying) {
      if (goesOn) player.play();
      else player.pause();
    }
  }

  #make(id: string): Open | undefined {
    const known = this.#open.get(id);
    if (known) return known;
    const record = this.#project.scene.item(id)?.record as MediaRecord | undefined;
    const player =
      record &&
      this.#create(record, {
        moved: () => this.#listener.changed(id),
        painted: () => this.#paint(id),
        failed: (error) => this.#listener.failed(id, error),
        ended: () => {
          const open = this.#open.get(id);
          if (open && !this.#shown) this.#tell(id, open.player);
        },
      });
    if (!player) return;
    player.isLooping = record.isLooping ?? false;
    const open = { player, isUsers: false };
    this.#open.set(id, open);
    return open;
  }

  #release(id: string): void {
    const player = this.get(id);
    this.#open.delete(id);
    player?.release();
    this.#paint(id);
  }

  #paint(id: string): void {
    const item = this.#project.scene.item(id);
    if (item) this.#project.board.redraw(item.record);
  }

  #tell(id: string, { isPlaying, time, volume }: Player): void {
    this.#listener.changed(id);
    for (const subscriber of this.#subscribers) subscriber({ id, isPlaying, time, volume });
  }

  /** Somebody has taken an object away, or lets it repeat itself. */
  #follow(effects: readonly Effect[]): void {
    let isGone = false;
    for (const { before, after } of effects) {
      const player = before && this.get(before.id);
      if (!player) continue;
      if (!after) {
        this.#release(before.id);
        isGone = true;
      } else {
        player.isLooping = (after as MediaRecord).isLooping ?? false;
        this.#listener.changed(after.id);
      }
    }
    if (isGone) this.#listener.opened();
  }
}
