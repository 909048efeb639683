import { type Box, meet } from './boxes.ts';
import type { BoardDocument } from './document/document.ts';
import type { Change, GroupRecord, ObjectRecord, StrokeRecord } from './records/index.ts';
import type { Settings } from './settings.ts';
import type { Values } from './values.ts';

/** A hand that pauses for longer (milliseconds), or goes further away (units of the slide), begins another drawing. */
const longestPause = 800;
const furthest = 40;

/** Puts lines that follow one another quickly and nearby into one group: a word is then taken as a whole. */
export class DrawingGroups {
  readonly #document: BoardDocument;
  readonly #settings: Values<Settings>;
  #last: { id: string; time: number; box: Box } | undefined;

  constructor(document: BoardDocument, settings: Values<Settings>) {
    this.#document = document;
    this.#settings = settings;
  }

  /** The changes that bring a new line onto the board. */
  put(line: StrokeRecord, box: Box, time = Date.now()): Change[] {
    const last = this.#last;
    const before = last && (this.#document.record(last.id) as StrokeRecord | undefined);
    this.#last = { id: line.id, time, box };
    if (!before || !this.#continues(line, before, box, last, time - line.samples.at(-2)!)) {
      return [{ type: 'put', record: line }];
    }
    const known = before.group === undefined ? undefined : (this.#document.record(before.group) as ObjectRecord);
    if (known) return [{ type: 'put', record: { ...line, group: known.id } as StrokeRecord }];
    const { slide, order } = before;
    const group: GroupRecord = { kind: 'group', id: crypto.randomUUID(), slide, order };
    return [
      { type: 'put', record: group },
      { type: 'set', id: before.id, field: 'group', value: group.id },
      { type: 'put', record: { ...line, group: group.id } as StrokeRecord },
    ];
  }

  #continues(line: StrokeRecord, before: StrokeRecord, box: Box, last: { time: number; box: Box }, start: number) {
    const { left, top, right, bottom } = last.box;
    const around = { left: left - furthest, top: top - furthest, right: right + furthest, bottom: bottom + furthest };
    return (
      this.#settings.get('autoGroupDrawings') &&
      start - last.time <= longestPause &&
      before.slide === line.slide &&
      // Whoever has moved it since has finished it.
      !before.transform &&
      meet(around, box) &&
      (before.lineType === line.lineType || this.#settings.get('experimental_allowMixingDrawingTypes'))
    );
  }
}
