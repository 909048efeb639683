import type { Project } from '../project.ts';
import { OthersLayer, type SharedView } from './others-layer.ts';
import { RoomConnection } from './room-connection.ts';
import { SharedFiles } from './shared-files.ts';

interface SharedProjectOptions {
  readonly address: string;
  readonly name: string;
  readonly code?: string;
  /** Told whenever the board or a file begins or ends to go to the room. */
  onUploading?(): void;
}

/** How often others hear of a pointer, a running stroke or the view, in milliseconds. */
const LIVE_INTERVAL = 50;

/** Keeps a project and its room the same: steps go both ways, and what is going on is seen as it happens. */
export class SharedProject {
  readonly room: RoomConnection;
  readonly others: OthersLayer;
  readonly files: SharedFiles;
  /** Whom this page follows. */
  leader: string | undefined;
  readonly #project: Project;
  readonly #stops: (() => void)[] = [];
  #hasBoard: boolean;
  /** Of the room that this page was in last. */
  #memory: string | undefined;
  /** What came before the board did. */
  #early: unknown[] = [];
  #last = '';

  /** Who joins gets the room's board in place of her own. */
  constructor(project: Project, { address, name, code, onUploading = () => {} }: SharedProjectOptions) {
    this.#project = project;
    this.#hasBoard = code === undefined;
    project.isShared = true;
    const { author, document } = project;
    const hasBoard = () => this.#hasBoard;
    const board = {
      author,
      get isThere() {
        return hasBoard();
      },
      steps: () => document.steps(),
    };
    this.room = new RoomConnection({ address, board, name, code });
    this.others = new OthersLayer(project);
    this.files = new SharedFiles(project, this.room, onUploading);
    this.#stops.push(
      project.document.subscribe((step, _, isOwn) => isOwn && this.room.sendStep(step)),
      this.room.on('welcome', ({ now, memory, wantsBoard }) => {
        // What came of a board before the connection broke comes again.
        this.#early = [];
        // What only somebody who may but look has of the board can't go into a new room.
        if (this.#memory !== undefined && this.#memory !== memory && !wantsBoard) this.#hasBoard = false;
        this.#memory = memory;
        // A panel may live in another year, and its clock may be put right at any moment.
        const start = now - performance.now();
        project.document.clock = () => Math.floor(start + performance.now());
      }),
      this.room.on('board', ({ steps, isPart }) => this.#takeBoard(steps, isPart)),
      this.room.on('step', ({ step }) => {
        // Also one's own: the board of the room may have taken the place of the one that it was made on.
        if (this.#hasBoard) project.receive(step);
        else this.#early.push(step);
      }),
      this.room.on('board-wanted', () => this.room.sendBoard(document.steps())),
      this.room.on('sending', onUploading),
      this.room.on('refused', () => this.#takeRoomsBoard()),
      this.room.on('live', ({ from, what }) => this.others.show(from, what)),
      this.room.on('clients', ({ clients }) => {
        this.others.setClients(clients);
        // Whoever has just come knows nothing of this page yet.
        this.#last = '';
      }),
      repeat(LIVE_INTERVAL, () => this.#tellWhatGoesOn()),
    );
  }

  leave(): void {
    for (const stop of this.#stops) stop();
    this.#project.isShared = false;
    this.files.leave();
    this.others.clear();
    this.room.close();
  }

  get isUploading(): boolean {
    return this.room.isSending || this.files.isUploading;
  }

  #takeBoard(steps: readonly unknown[], isPart = false): void {
    if (this.#hasBoard) for (const step of steps) this.#project.receive(step);
    else for (const step of steps) this.#early.push(step);
    if (this.#hasBoard || isPart) return;
    this.#project.replace(this.#early);
    this.#early = [];
    this.#hasBoard = true;
  }

  /** What the room doesn't take can't stay here either. */
  #takeRoomsBoard(): void {
    if (!this.#hasBoard) return;
    console.warn('The room did not take a change, so its board takes the place of this one');
    this.#hasBoard = false;
    this.room.startAnew();
  }

  #tellWhatGoesOn(): void {
    if (!this.room.isOpen) return;
    const { strokes, slides, board, pointers, tool } = this.#project;
    const what = {
      view: { slide: slides.currentId, ...board.view, ...board.size } satisfies SharedView,
      pointer: this.others.ownPointer,
      lasers: pointers.own,
      leader: this.leader,
      tool,
      strokes: strokes.newSamples(),
    };
    const text = JSON.stringify(what);
    if (text === this.#last) return;
    this.#last = text;
    this.room.say({ type: 'live', what });
  }
}

function repeat(milliseconds: number, work: () => void): () => void {
  const timer = setInterval(work, milliseconds);
  return () => clearInterval(timer);
}
