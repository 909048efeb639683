import type { ProjectContext } from '#platform/engine';
import type { BoardRecord, Change, ObjectRecord, SlideRecord } from '#platform/engine/records';
import type { WhiteboardSDK } from '#whiteboard';
import { boardStore } from './board-state.ts';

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

  /** A line that is being drawn would end where the board changes under it. */
  async whenHandsRest(): Promise<void> {
    const isDrawing = () => boardStore.getState().actions.canFinishDrawing;
    while (isDrawing()) {
      await new Promise<void>((resolve) => {
        const end = boardStore.subscribe(() => {
          end();
          resolve();
        });
      });
    }
  }

  /** Of files that other boards may show again there are copies: what is kept of boards needs their room more. */
  async makeRoom(): Promise<void> {
    await this.#sdk.fileCache?.clear();
  }

  /** It would go on with the next board, and take along what was said on this one. Resolves once the voice is kept too. */
  endRecording(): Promise<void> {
    return this.#sdk.recording.stopRecording();
  }

  /** Everything on the board, to be put on another one. Nothing when it is empty. */
  takeUp(): readonly BoardRecord[] {
    return this.project.isEmpty ? [] : this.project.saved.records;
  }

  /** Lays what was on another board over the first slide of this one, and further slides behind the others; as one step. */
  lay(drawn: readonly BoardRecord[]): void {
    const { project } = this;
    const slides = slidesOf(project.saved.records);
    const [first] = slides;
    const [drawnFirst] = slidesOf(drawn);
    if (!first || !drawnFirst) return;
    const topOrder = Math.max(0, ...project.saved.records.filter(isOn(first)).map(({ order }) => order));
    const changes = drawn.flatMap((record): Change[] => {
      if (record.kind === 'project' || record === drawnFirst) return [];
      return [{ type: 'put', record: placed(record) }];
    });
    if (changes.length > 0) project.run(changes);

    function placed(record: BoardRecord): BoardRecord {
      if (isSlide(record)) return { ...record, order: slides.at(-1)!.order + record.order } as SlideRecord;
      if (!isOn(drawnFirst!)(record)) return record;
      return { ...record, slide: first!.id, order: topOrder + record.order } as ObjectRecord;
    }
  }
}

function slidesOf(records: readonly BoardRecord[]): SlideRecord[] {
  return records.filter(isSlide).sort((one, other) => one.order - other.order);
}

function isSlide(record: BoardRecord): record is SlideRecord {
  return record.kind === 'slide';
}

function isOn({ id }: SlideRecord): (record: BoardRecord) => record is ObjectRecord {
  return (record): record is ObjectRecord => (record as ObjectRecord).slide === id && 'order' in record;
}
