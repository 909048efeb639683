import type { Point, Size } from '#common';
import { fitted } from '../fitting.ts';
import { usualSizes } from '../instruments/shapes.ts';
import type { Project } from '../project.ts';
import type { InstrumentRecord, ObjectRecord, PlaceholderRecord } from '../records/index.ts';
import { move } from '../transform.ts';
import { GraphicObjectKind, type ImportFit, type PlaceholderType, WhiteboardTool } from '../vocabulary.ts';
import { type Enumeration, Handle } from './handle.ts';

/** An object that comes from the page. What has no size is as large as usual. */
export interface GraphicObjectToInsert {
  type: Enumeration<GraphicObjectKind>;
  fit: Enumeration<ImportFit>;
  placeholderType: PlaceholderType;
  shouldActivate: boolean;
  size?: Size;
}

/** Puts things on the board that no hand draws. They appear in the middle of what is seen. */
export class Import extends Handle {
  readonly #project: Project;

  constructor(project: Project) {
    super();
    this.#project = project;
  }

  /** Fails at the first object that this board can't have. */
  async add(objects: readonly GraphicObjectToInsert[]): Promise<void> {
    this.#addAt(this.#project.board.middle, objects);
  }

  /** The objects come where the placeholder was. Without that nothing is added. */
  async addAndReplacePlaceholder(objects: readonly GraphicObjectToInsert[], placeholder: string): Promise<void> {
    const item = this.#project.scene.item(placeholder);
    if (item?.record.kind !== 'placeholder') return;
    const { left, top, right, bottom } = item.bounds;
    this.#addAt({ x: (left + right) / 2, y: (top + bottom) / 2 }, objects);
    this.#project.run([{ type: 'remove', id: placeholder }]);
  }

  #addAt(place: Point, objects: readonly GraphicObjectToInsert[]): void {
    // What was put on the board is selected, and whoever holds a pen can't select.
    this.#project.takeUp(WhiteboardTool.Hand);
    for (const { type, fit, placeholderType, shouldActivate, size } of objects) {
      const { texts } = this.#project;
      if (type.value === GraphicObjectKind.Text) texts?.addBlock(place, shouldActivate);
      else if (type.value === GraphicObjectKind.StickyNote) texts?.addStickyNote(place, shouldActivate);
      else if (type.value === GraphicObjectKind.Placeholder)
        this.#putPlaceholder(place, placeholderType, fit.value, size);
      else throw new Error(`This board can't have objects of kind ${type.value}`);
    }
  }

  /** Instruments answer their ids. Without a place they come into the middle. */
  insertRuler(place?: Point, angle?: number): string {
    return this.#putInstrument('ruler', place, angle);
  }

  insertSetSquare(place?: Point, angle?: number): string {
    return this.#putInstrument('setSquare', place, angle);
  }

  insertHalfProtractor(place?: Point, angle?: number): string {
    return this.#putInstrument('halfProtractor', place, angle);
  }

  insertFullProtractor(place?: Point, angle?: number): string {
    return this.#putInstrument('fullProtractor', place, angle);
  }

  insertCompass(place?: Point, angle?: number): string {
    return this.#putInstrument('compass', place, angle);
  }

  #putInstrument(instrument: InstrumentRecord['instrument'], place = this.#project.board.middle, angle = 0): string {
    const [width, height] = usualSizes[instrument];
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const corner = {
      x: place.x - (cos * width - sin * height) / 2,
      y: place.y - (sin * width + cos * height) / 2,
    };
    return this.#put<InstrumentRecord>({
      kind: 'instrument',
      instrument,
      width,
      height,
      transform: [cos, sin, -sin, cos, corner.x, corner.y],
    });
  }

  #putPlaceholder(
    { x, y }: Point,
    accepts: PlaceholderType,
    fit: ImportFit,
    size: Size = { width: 300, height: 200 },
  ): void {
    const { width, height } = fitted(size, this.#project.record.size, fit);
    const transform = move(x - width / 2, y - height / 2);
    this.#put<PlaceholderRecord>({ kind: 'placeholder', accepts, width, height, transform });
  }

  #put<Record extends ObjectRecord>(values: Omit<Record, 'id' | 'slide' | 'order'>): string {
    const { document, slides } = this.#project;
    const id = crypto.randomUUID();
    const record = { id, slide: slides.currentId, order: document.topOrder + 1, ...values } as unknown as Record;
    this.#project.run([{ type: 'put', record }]);
    return id;
  }
}
