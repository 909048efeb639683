import { Handle } from '../door/handle.ts';
import type { Notifications } from '../door/notifications.ts';
import type { EngineRect } from '../door/renderer.ts';
import { MultimediaNotification, NotificationDomain } from '../notification-types.ts';
import type { Project } from '../project.ts';
import type { MediaRecord } from '../records/index.ts';
import { toCanvas } from '../render/view.ts';
import { isSame } from '../values.ts';
import type { Player } from './player.ts';
import { type CreatePlayer, ProjectPlayers } from './project-players.ts';

/** How one player stands, for whoever draws its controls. */
export interface EnginePlayerState {
  readonly uniqueId: string;
  readonly kind: MediaRecord['kind'];
  /** Of the file. */
  readonly name: string;
  readonly isPlaying: boolean;
  readonly isLooping: boolean;
  /** From 0 to 1. */
  readonly volume: number;
  /** From 0 to 1. */
  readonly progress: number;
  /** In seconds; 0 as long as nobody knows it. */
  readonly duration: number;
  /** The file can't be played here. */
  readonly hasFailed: boolean;
  /** Around the object, in style pixels of the canvas. */
  readonly boundingRect: EngineRect;
}

/** The players of the sounds and films on the board. */
export class Multimedia extends Handle {
  readonly #project: Project;
  readonly #notifications: Notifications;
  readonly #players: ProjectPlayers;
  readonly #failed = new Set<string>();
  /** Those that go on once the hand lets go of their progress. */
  readonly #interrupted = new Set<string>();
  /** Where the objects were when it was last told. */
  readonly #places = new Map<string, EngineRect>();

  constructor(project: Project, notifications: Notifications, create: CreatePlayer) {
    super();
    this.#project = project;
    this.#notifications = notifications;
    this.#players = new ProjectPlayers(project, create, {
      opened: () => this.#notify(MultimediaNotification.DidChangePlayerIds),
      changed: (id) => this.#tell(id),
      failed: (id, error) => {
        console.warn('A sound or film can’t be played:', error);
        this.#failed.add(id);
        this.#tell(id);
      },
    });
    project.players = this.#players;
  }

  /** Those whose controls are to be seen. */
  get playerIds(): readonly string[] {
    return this.#players.ids;
  }

  playerStateFor(id: string): EnginePlayerState | undefined {
    const player = this.#players.get(id);
    const record = this.#project.scene.item(id)?.record as MediaRecord | undefined;
    if (!player || !record) return undefined;
    const { isPlaying, isLooping, volume, duration, time } = player;
    const file = this.#project.document.record(record.file);
    return {
      uniqueId: id,
      kind: record.kind,
      name: file && 'name' in file ? String(file.name) : '',
      isPlaying: isPlaying || this.#interrupted.has(id),
      isLooping,
      volume,
      progress: duration > 0 ? Math.min(time / duration, 1) : 0,
      duration,
      hasFailed: this.#failed.has(id),
      boundingRect: this.#placeOf(id),
    };
  }

  /** What a film shows that is being played. */
  pictureOf(id: string): CanvasImageSource | undefined {
    return this.#players.get(id)?.picture;
  }

  play(id: string): void {
    this.#players.change(id, (player) => {
      if (player.duration > 0 && player.time >= player.duration) player.time = 0;
      player.play();
    });
  }

  pause(id: string): void {
    this.#players.change(id, (player) => player.pause());
  }

  turnLoopingOn(id: string): void {
    this.#loop(id, true);
  }

  turnLoopingOff(id: string): void {
    this.#loop(id, false);
  }

  /** Every change is heard at once, and whoever records hears of the last one. */
  startChangingVolume(_id: string): void {}

  changeVolume(id: string, volume: number): void {
    const player = this.#own(id);
    if (!player) return;
    player.volume = volume;
    this.#tell(id);
  }

  endChangingVolume(id: string): void {
    this.#players.change(id, () => {});
  }

  /** It stands still while a hand seeks a place. */
  startChangingProgress(id: string): void {
    if (!this.#own(id)?.isPlaying) return;
    this.#interrupted.add(id);
    this.#players.change(id, (player) => player.pause());
  }

  changeProgress(id: string, progress: number): void {
    const player = this.#own(id);
    if (player) player.time = progress * player.duration;
  }

  endChangingProgress(id: string, progress: number): void {
    const goesOn = this.#interrupted.delete(id);
    this.#players.change(id, (player) => {
      player.time = progress * player.duration;
      if (goesOn) player.play();
    });
  }

  close(id: string): void {
    this.#players.close(id);
  }

  /** Something on the board or in its view has changed. */
  refresh(): void {
    this.#players.refresh();
    const { selection } = this.#project;
    // Whoever wants to work on the inside of a sound or film wants its controls; it can still be moved.
    if (selection.active && this.#players.open(selection.active.id)) selection.select([selection.active.id]);
    for (const id of this.#players.ids) {
      if (!isSame(this.#places.get(id), this.#placeOf(id))) this.#tell(id);
    }
  }

  protected override released(): void {
    this.#players.destroy();
  }

  #own(id: string): Player | undefined {
    return this.#players.ids.includes(id) ? this.#players.get(id) : undefined;
  }

  /** It is the object that repeats itself, for everybody; undo is about what is drawn. */
  #loop(id: string, isLooping: boolean): void {
    const { document, isReadonly } = this.#project;
    const player = this.#own(id);
    if (!player) return;
    player.isLooping = isLooping;
    if (isReadonly) this.#tell(id);
    else document.run([{ type: 'set', id, field: 'isLooping', value: isLooping || undefined }]);
  }

  #placeOf(id: string): EngineRect {
    const { scene, board } = this.#project;
    const { left = 0, top = 0, right = 0, bottom = 0 } = scene.item(id)?.bounds ?? {};
    const { zoom } = board.view;
    return {
      origin: toCanvas(board.view, { x: left, y: top }),
      size: { width: (right - left) * zoom, height: (bottom - top) * zoom },
    };
  }

  #tell(id: string): void {
    if (!this.#players.ids.includes(id)) return;
    this.#places.set(id, this.#placeOf(id));
    this.#notify(MultimediaNotification.DidChangePlayerState, { uniqueId: id });
  }

  #notify(type: number, value?: object): void {
    this.#notifications.send(NotificationDomain.Multimedia, type, value);
  }
}
