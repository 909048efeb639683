import type { InkRecord } from '../ink/ink.ts';

/** Every kind of object is a plain record; more kinds join the union. */
export type ObjectRecord = InkRecord;

/** What may change in an object that stays. */
export type ObjectValues = Partial<Omit<ObjectRecord, 'kind' | 'id'>>;

/**
 * The only way in which a document changes. A change names its object and carries new values, so it can be stored, sent
 * and repeated; where the object is gone it does nothing.
 */
export type Change =
  | { type: 'add'; slide: string; object: ObjectRecord }
  | { type: 'change'; object: string; values: ObjectValues }
  | { type: 'remove'; object: string };

/** A change with who made it and when, in milliseconds since 1970. */
export type Command = Change & { author: string; time: number };

export interface Slide {
  readonly id: string;
  /** From the lowest to the topmost. */
  readonly objects: readonly ObjectRecord[];
}

/** Told after every change that had an effect: the object as it was and as it is. */
export type ChangeListener = (slide: string, before: ObjectRecord | undefined, after: ObjectRecord | undefined) => void;

export class WhiteboardDocument {
  readonly #slides = new Map<string, { id: string; objects: ObjectRecord[] }>();
  readonly #slideOf = new Map<string, string>();
  readonly #changed: ChangeListener;
  #topOrder = 0;

  constructor(slides: readonly string[], changed: ChangeListener) {
    for (const id of slides) this.#slides.set(id, { id, objects: [] });
    this.#changed = changed;
  }

  get slides(): Slide[] {
    return [...this.#slides.values()];
  }

  /** The order of the topmost object that there has ever been. */
  get topOrder(): number {
    return this.#topOrder;
  }

  slide(id: string): Slide | undefined {
    return this.#slides.get(id);
  }

  object(id: string): ObjectRecord | undefined {
    const objects = this.#slides.get(this.#slideOf.get(id) ?? '')?.objects;
    return objects?.find((object) => object.id === id);
  }

  /** Answers the change that takes this one back, or nothing when it had no effect. */
  apply(change: Change): Change | undefined {
    if (change.type === 'add') return this.#add(change.slide, change.object);
    const slide = this.#slides.get(this.#slideOf.get(change.object) ?? '');
    const at = slide ? slide.objects.findIndex(({ id }) => id === change.object) : -1;
    const before = slide?.objects[at];
    if (!slide || !before) return;
    if (change.type === 'remove') {
      slide.objects.splice(at, 1);
      this.#slideOf.delete(before.id);
      this.#changed(slide.id, before, undefined);
      return { type: 'add', slide: slide.id, object: before };
    }
    const after = { ...before, ...change.values };
    slide.objects[at] = after;
    if (after.order !== before.order) slide.objects.sort((one, other) => one.order - other.order);
    this.#changed(slide.id, before, after);
    const names = Object.keys(change.values) as (keyof ObjectValues)[];
    const values = Object.fromEntries(names.map((name) => [name, before[name]]));
    return { type: 'change', object: before.id, values };
  }

  #add(slideId: string, object: ObjectRecord): Change | undefined {
    const slide = this.#slides.get(slideId);
    if (!slide || this.#slideOf.has(object.id)) return;
    // Almost every new object is the topmost.
    let at = slide.objects.length;
    while (at > 0 && slide.objects[at - 1]!.order > object.order) at--;
    slide.objects.splice(at, 0, object);
    this.#slideOf.set(object.id, slideId);
    this.#topOrder = Math.max(this.#topOrder, object.order);
    this.#changed(slideId, undefined, object);
    return { type: 'remove', object: object.id };
  }
}
