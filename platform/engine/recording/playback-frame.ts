import { isObject } from '../document/document.ts';
import { isSame } from '../observable-values.ts';
import type { Project, ShownSlide } from '../project.ts';
import type { Background, CameraFrame, ObjectRecord, SlideRecord } from '../records/index.ts';
import { Scene } from '../render/scene.ts';
import type { SlideRecords } from './recorded-slide.ts';

/** With more changes than this the whole slide is repainted, a part in each frame. */
const maxAtOnce = 500;

/** A recorded moment, shown on the canvas in place of the live slide. */
export class PlaybackFrame implements ShownSlide {
  readonly scene: Scene;
  /** True while the user records over an earlier recording. */
  isWorkedOn = false;
  readonly #project: Project;
  readonly #slide: string;
  #records: SlideRecords;

  constructor(project: Project, slide: string, records: SlideRecords) {
    this.#project = project;
    this.#slide = slide;
    this.#records = records;
    this.scene = new Scene(project.kinds, [...records.values()].filter(isObject));
    project.show(this);
  }

  get records(): SlideRecords {
    return this.#records;
  }

  get background(): Background | undefined {
    return this.#look?.background;
  }

  get camera(): CameraFrame | undefined {
    return this.#look?.camera;
  }

  /** Shows another moment. Repaints only what differs. */
  become(records: SlideRecords): void {
    const before = this.#records;
    const { background } = this;
    this.#records = records;
    const changed: [ObjectRecord | undefined, ObjectRecord | undefined][] = [];
    for (const [id, record] of before)
      if (records.get(id) !== record) changed.push([objectOf(record), objectOf(records.get(id))]);
    for (const [id, record] of records) if (!before.has(id)) changed.push([undefined, objectOf(record)]);
    for (const [was, is] of changed) {
      if (!was && !is) continue;
      const items = this.scene.replace(was, is);
      if (changed.length <= maxAtOnce) this.#project.board.itemChanged(...items);
    }
    if (changed.length > maxAtOnce) this.#project.board.sceneChanged(true);
    if (!isSame(background, this.background)) this.#project.showBackground();
  }

  get #look(): SlideRecord | undefined {
    return this.#records.get(this.#slide) as SlideRecord | undefined;
  }
}

function objectOf(record: object | undefined): ObjectRecord | undefined {
  return record && isObject(record as ObjectRecord) ? (record as ObjectRecord) : undefined;
}
