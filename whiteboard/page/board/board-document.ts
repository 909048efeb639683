import type { Remover } from '#common';
import type { ProjectContext } from '#platform/engine';
import type { Change, ObjectRecord } from '#platform/engine/records';
import type { WhiteboardSDK } from '#whiteboard';
import { readFirstBoard } from './first-boards.ts';
import type { KeptDocument } from './keeper.ts';

/** The open project as a file. */
export class BoardDocument implements KeptDocument {
  readonly #sdk: WhiteboardSDK;

  constructor(sdk: WhiteboardSDK) {
    this.#sdk = sdk;
  }

  async open(file: Uint8Array<ArrayBuffer>): Promise<void> {
    const { slides } = this.#sdk;
    const firstSlide = slides.currentId;
    const strokes = readFirstBoard(file, firstSlide);
    if (strokes) {
      this.#receive(strokes.map((record) => ({ type: 'put', record })));
      return;
    }
    await this.#project.merge(file);
    const kept = slides.all.find(({ id }) => id !== firstSlide);
    if (!kept) return;
    // The slide that the page began with was only there for what a quick hand has drawn.
    await slides.changeToId(kept.id);
    this.#receive([...this.#moveDrawings(firstSlide, kept.id), { type: 'remove', id: firstSlide }]);
  }

  async write(): Promise<Uint8Array<ArrayBuffer> | undefined> {
    return this.#project.isEmpty ? undefined : this.#project.export();
  }

  /** Takes everything off the board, as one step. */
  clear(): void {
    const { slides } = this.#sdk;
    const others = slides.all.filter(({ id }) => id !== slides.currentId);
    this.#project.run([
      ...[...this.#objects(), ...others].map(({ id }) => ({ type: 'remove', id }) as const),
      { type: 'set', id: slides.currentId, field: 'background' },
    ]);
  }

  onChange(changed: () => void): Remover {
    return this.#project.subscribeToSteps(changed);
  }

  get #project(): ProjectContext {
    const project = this.#sdk.context?.engine;
    if (!project) throw new Error('No board is open');
    return project;
  }

  /** What opening changes nobody takes back. */
  #receive(changes: readonly Change[]): void {
    this.#project.receive({ time: Date.now(), author: crypto.randomUUID(), changes });
  }

  /** They come to lie over what is on the other slide. */
  #moveDrawings(from: string, to: string): Change[] {
    const top = Math.max(0, ...this.#objects(to).map(({ order }) => order));
    return this.#objects(from).flatMap(({ id, order }) => [
      { type: 'set', id, field: 'slide', value: to },
      { type: 'set', id, field: 'order', value: top + order },
    ]);
  }

  /** What lies on one slide, or on all. */
  #objects(on?: string): ObjectRecord[] {
    return this.#project
      .steps()
      .flatMap(({ changes }) => changes)
      .flatMap((change) => (change.type === 'put' ? [change.record as ObjectRecord] : []))
      .filter(({ slide }) => slide !== undefined && (on === undefined || slide === on));
  }
}
