import type { ProjectContext } from '#platform/engine';
import type { SavedBoard } from '#platform/engine/file';
import type { BoardRecord, Change, ObjectRecord, SlideRecord } from '#platform/engine/records';
import type { WhiteboardSDK } from '#whiteboard';

/** The open project, as whoever keeps it sees it. */
export class BoardDocument {
  readonly #sdk: WhiteboardSDK;

  constructor(sdk: WhiteboardSDK) {
    this.#sdk = sdk;
  }

  get project(): ProjectContext {
    const project = this.#sdk.context?.engine;
    if (!project) throw new Error('No board is open');
    return project;
  }

  /**
   * Shows a kept board. What a quick hand has drawn before it came stays on the board, over the first slide; as one step, so
   * it can be taken back and is kept like any other.
   */
  open(board: SavedBoard, steps?: readonly unknown[], time?: number): void {
    const { project } = this;
    const early = project.isEmpty ? [] : project.saved.records;
    project.open(board, steps, time);
    const { records } = project.saved;
    const [first, ...others] = records.filter(isSlide).sort((one, other) => one.order - other.order);
    const last = others.at(-1) ?? first;
    const top = Math.max(0, ...records.filter((record) => isOn(record, first!.id)).map(({ order }) => order));
    const [earlyFirst] = early.filter(isSlide).sort((one, other) => one.order - other.order);
    const changes = early.flatMap((record): Change[] => {
      if (record.kind === 'project' || record === earlyFirst) return [];
      if (isSlide(record))
        return [{ type: 'put', record: { ...record, order: last!.order + record.order } as SlideRecord }];
      if (!isOn(record, earlyFirst!.id)) return [{ type: 'put', record }];
      return [{ type: 'put', record: { ...record, slide: first!.id, order: top + record.order } as ObjectRecord }];
    });
    if (changes.length > 0) project.run(changes);
  }
}

function isSlide(record: BoardRecord): record is SlideRecord {
  return record.kind === 'slide';
}

function isOn(record: BoardRecord, slide: string): record is ObjectRecord {
  return (record as ObjectRecord).slide === slide && 'order' in record;
}
