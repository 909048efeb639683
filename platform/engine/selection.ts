import type { Point } from '#common';
import { type Box, meet, unite } from './boxes.ts';
import { EditorNotification, NotificationDomain } from './notification-types.ts';
import type { Change, ObjectRecord, Transform } from './records/index.ts';
import type { Board } from './render/board.ts';
import { Carried } from './render/carried.ts';
import { Item } from './render/item.ts';
import type { Scene } from './render/scene.ts';
import { SelectionFrame } from './render/selection-frame.ts';
import { angleOf, identity, multiply, rotate, rounded, scaleOf } from './transform.ts';

/** What a hand does with the selection, from the moment it takes it until it lets go. */
export const TransformKind = { Move: 'move', Resize: 'resize', Rotate: 'rotate' } as const;
export type TransformKind = (typeof TransformKind)[keyof typeof TransformKind];

/** A box that may lie askew: `box` in its own units, and how these become the slide's. */
export interface Frame {
  readonly transform: Transform;
  readonly box: Box;
}

interface Surroundings {
  readonly scene: Scene;
  readonly board: Board;
  run(changes: readonly Change[]): boolean;
  /** Something else is selected now, or nothing. Told before anybody is notified. */
  changed(): void;
  notify(domain: NotificationDomain, type: number, value?: object): void;
}

/** A transform that a hand hasn't finished. Nothing of it is in the document yet. */
interface Live {
  readonly kind: TransformKind;
  readonly carried: Carried;
  transform: Transform;
}

/**
 * The objects that the user has selected, on the slide in view. Whoever selects a member of a group selects all of it. One
 * object may be active instead: its inside is worked on, as a text is.
 */
export class Selection {
  readonly #around: Surroundings;
  readonly #frame = new SelectionFrame(this);
  #ids: ReadonlySet<string> = new Set();
  #active: string | undefined;
  #live: Live | undefined;

  constructor(around: Surroundings) {
    this.#around = around;
  }

  get ids(): ReadonlySet<string> {
    return this.#ids;
  }

  get isEmpty(): boolean {
    return this.#ids.size === 0;
  }

  /** From the lowest to the topmost. */
  get items(): Item[] {
    return this.#around.scene.items.filter(({ id }) => this.#ids.has(id));
  }

  get active(): Item | undefined {
    return this.#active === undefined ? undefined : this.#around.scene.item(this.#active);
  }

  /** Selects what can be seen of these, and of their groups. `adds` leaves the others selected. */
  select(ids: Iterable<string>, adds = false): boolean {
    const { scene } = this.#around;
    const wanted = new Set(ids);
    const groups = new Set<string>();
    for (const id of wanted) {
      const item = scene.item(id);
      groups.add(item ? (scene.topGroupOf(item.record) ?? id) : id);
    }
    const found = scene.items.filter((item) => {
      const group = scene.topGroupOf(item.record);
      return item.isSeen && (wanted.has(item.id) || (group !== undefined && groups.has(group)));
    });
    return this.#become([...(adds ? this.#ids : []), ...found.map(({ id }) => id)], undefined);
  }

  deselect(ids: Iterable<string>): boolean {
    const { scene } = this.#around;
    const gone = new Set(ids);
    for (const id of [...gone]) {
      const item = scene.item(id);
      const group = item && scene.topGroupOf(item.record);
      if (group) gone.add(group);
    }
    const stays = ({ id, record }: Item) => !gone.has(id) && !gone.has(scene.topGroupOf(record) ?? '');
    return this.#become(
      this.items.filter(stays).map(({ id }) => id),
      undefined,
    );
  }

  deselectAll(): boolean {
    return this.#become([], undefined);
  }

  /** What belongs to the background is only selected by name. */
  selectAll(): boolean {
    return this.select(this.#around.scene.items.filter(({ record }) => !record.isBackground).map(({ id }) => id));
  }

  /** Selects what lies wholly in a part of the slide. */
  selectIn({ left, top, right, bottom }: Box, adds = false): boolean {
    const isInside = ({ record, isSeen, bounds }: Item) =>
      !record.isBackground &&
      isSeen &&
      bounds.left >= left &&
      bounds.top >= top &&
      bounds.right <= right &&
      bounds.bottom <= bottom;
    const { scene } = this.#around;
    const found = scene.items.filter((item) => meet(item.box, { left, top, right, bottom }) && isInside(item));
    return this.select(
      found.map(({ id }) => id),
      adds,
    );
  }

  /** The topmost object at a place of the slide. `reach` is how far beside it a finger may be. */
  hit(place: Point, reach = 0): Item | undefined {
    return this.#around.scene.at(place, reach, ({ record }) => !record.isBackground);
  }

  /** Lets the user work on the inside of an object. Without an id nothing is active any more, and it stays selected. */
  activate(id: string | undefined): boolean {
    return id === undefined ? this.#become(this.#ids, undefined) : this.#become([id], id);
  }

  /** Around everything selected, straight or, for a single object, as askew as that lies. Follows a hand at work. */
  get frame(): Frame | undefined {
    const items = this.items.filter(({ isSeen }) => isSeen);
    const live = this.#live?.transform;
    const [first] = items;
    if (!first) return undefined;
    const own = items.length === 1 ? (first.record.transform ?? identity) : identity;
    const box = items.length === 1 ? first.ownBounds : items.map(({ bounds }) => bounds).reduce(unite);
    return { transform: live ? multiply(live, own) : own, box };
  }

  get liveKind(): TransformKind | undefined {
    return this.#live?.kind;
  }

  /**
   * A hand takes the selection. Answers whether it may: locked objects stay where they are, and all others with them.
   */
  begin(kind: TransformKind): boolean {
    const items = this.items;
    this.cancel();
    if (items.length === 0) return false;
    const lock = ({ record }: Item) =>
      record.transformationLocked ||
      (kind === TransformKind.Resize && record.scaleLocked) ||
      (kind === TransformKind.Rotate && record.rotationLocked) ||
      (kind === TransformKind.Move && record.xTranslationLocked && record.yTranslationLocked);
    if (items.some(lock)) {
      this.#around.notify(NotificationDomain.Editor, EditorNotification.DidAttemptToTransformLockedObjects);
      return false;
    }
    const { board } = this.#around;
    const carried = new Carried(items, board, become);
    this.#live = { kind, carried, transform: identity };
    const staying = kind === TransformKind.Move ? items.filter(({ record }) => record.dragsACopy) : [];
    board.carry(new Set(items.filter((item) => !staying.includes(item)).map(({ id }) => id)));
    board.live.show(carried);
    // The frame goes over what it frames.
    board.live.hide(this.#frame);
    this.#tellLive(kind);
    this.#tellFrame();
    return true;
  }

  /** Where the hand has come: what becomes of the selection as it lay when the hand took it. */
  transformTo(transform: Transform): void {
    const live = this.#live;
    if (!live) return;
    live.transform = this.#allowed(live.kind, transform);
    live.carried.carryTo(live.transform);
    this.#around.board.live.show(live.carried);
    this.#tellFrame();
  }

  /** The hand lets go: what it did becomes one step. */
  finish(): void {
    const live = this.#live;
    if (!live) return;
    const changes: Change[] = [];
    const selected: string[] = [];
    for (const item of live.transform === identity ? [] : this.items) {
      const { record } = item;
      const after = become(item, live.transform).record;
      const isCopied = live.kind === TransformKind.Move && record.dragsACopy;
      if (isCopied) {
        const { dragsACopy: _, ...copy } = { ...after, id: crypto.randomUUID(), order: record.order + 0.5 };
        changes.push({ type: 'put', record: copy });
        selected.push(copy.id);
      } else {
        changes.push(...differences(record, after));
        selected.push(record.id);
      }
    }
    this.#letGo(live);
    this.#around.run(changes);
    if (selected.some((id) => !this.#ids.has(id))) this.#become(selected, undefined);
  }

  /** The hand was called away: everything is where it was. */
  cancel(): void {
    if (this.#live) this.#letGo(this.#live);
  }

  /** Transforms the selection at once. Answers whether anything has moved. */
  transformBy(kind: TransformKind, transform: Transform): boolean {
    if (!this.begin(kind)) return false;
    this.transformTo(transform);
    this.finish();
    return true;
  }

  /** Forgets what others have taken away. */
  refresh(): void {
    const { scene } = this.#around;
    const isThere = (id: string) => scene.item(id)?.isSeen ?? false;
    const active = this.#active !== undefined && scene.item(this.#active) ? this.#active : undefined;
    const isSame = [...this.#ids].every(isThere) && active === this.#active;
    if (!isSame) this.#become([...this.#ids].filter(isThere), active);
    else if (!this.isEmpty) this.#tellFrame();
  }

  #become(ids: Iterable<string>, active: string | undefined): boolean {
    const next = new Set(ids);
    if (active === this.#active && next.size === this.#ids.size && [...next].every((id) => this.#ids.has(id)))
      return false;
    this.cancel();
    this.#ids = next;
    this.#active = active;
    this.#around.changed();
    this.#around.notify(NotificationDomain.Editor, EditorNotification.DidChangeModeOrSelectionState);
    this.#tellFrame();
    return true;
  }

  #letGo(live: Live): void {
    this.#live = undefined;
    this.#around.board.live.hide(live.carried);
    this.#around.board.carry(new Set());
    this.#tellLive(live.kind);
    this.#tellFrame();
  }

  /** Locks of single directions hold for the whole selection, or it would fall apart. */
  #allowed(kind: TransformKind, transform: Transform): Transform {
    const records = this.items.map(({ record }) => record);
    if (kind === TransformKind.Move) {
      const [a, b, c, d, e, f] = transform;
      const [x, y] = [
        records.some((r) => r.xTranslationLocked) ? 0 : e,
        records.some((r) => r.yTranslationLocked) ? 0 : f,
      ];
      return [a, b, c, d, x, y];
    }
    const snapping = records.find((record) => record.rotationSnappingEnabled);
    if (kind !== TransformKind.Rotate || !snapping) return transform;
    const angle = angleOf(multiply(transform, snapping.transform ?? identity));
    const quarter = Math.round(angle / (Math.PI / 2)) * (Math.PI / 2);
    if (Math.abs(angle - quarter) > snapAngle) return transform;
    return multiply(transform, rotateAboutMiddle(this.items, quarter - angle));
  }

  #tellLive(kind: TransformKind): void {
    const isResizing = kind === TransformKind.Resize;
    this.#around.notify(
      NotificationDomain.Editor,
      isResizing ? EditorNotification.DidChangeIsSelectionResizing : EditorNotification.DidChangeIsSelectionMoving,
    );
  }

  #tellFrame(): void {
    const { live } = this.#around.board;
    if (this.isEmpty || this.#active !== undefined) live.hide(this.#frame);
    else live.show(this.#frame);
    this.#around.notify(NotificationDomain.Editor, EditorNotification.DidChangeSelectionBoundingRect);
  }
}

/** So near a quarter of a circle (radians) an object that snaps comes to rest. */
const snapAngle = Math.PI / 30;

function rotateAboutMiddle(items: readonly Item[], angle: number): Transform {
  const { left, top, right, bottom } = items.map(({ bounds }) => bounds).reduce(unite);
  return rotate(angle, { x: (left + right) / 2, y: (top + bottom) / 2 });
}

/** What a transform makes of an object. One that has a size of its own changes that, and is never stretched or slanted. */
function become(item: Item, transform: Transform): Item {
  const { record, kind } = item;
  const after = multiply(transform, record.transform ?? identity);
  if (!kind.resize) return new Item({ ...record, transform: rounded(after) }, kind, item);
  const { x, y } = scaleOf(after);
  const angle = angleOf(after);
  const side = Math.sign(y);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const isResized = Math.abs(x - 1) > 1e-6 || Math.abs(Math.abs(y) - 1) > 1e-6;
  const straight = rounded([cos, sin, -sin * side, cos * side, after[4], after[5]]);
  const size = isResized && kind.resize(record, x, Math.abs(y));
  return new Item({ ...record, ...size, transform: straight }, kind, item);
}

function differences(before: ObjectRecord, after: ObjectRecord): Change[] {
  const names = Object.keys(after) as (keyof ObjectRecord)[];
  return names
    .filter((name) => after[name] !== before[name])
    .map((field) => ({ type: 'set', id: before.id, field, value: after[field] }));
}
