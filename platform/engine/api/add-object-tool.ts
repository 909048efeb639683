import type { Point } from '#common';
import type { Box } from '../boxes.ts';
import { colorToHex } from '../color.ts';
import { isOpenShape } from '../kinds/shape-outlines.ts';
import { DragSampler, type Movement } from '../movement.ts';
import type { ShapeRecord } from '../records/index.ts';
import { Item, type Surface } from '../render/item.ts';
import type { LivePainter } from '../render/live.ts';
import { identity, multiply, scale } from '../transform.ts';
import { EditorMode, ShapeBorderStyle, EngineGestureState as State, WhiteboardTool } from '../vocabulary.ts';
import type { EngineGestureEvent, EngineTapEvent } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Size of a shape that a tap adds (slide units). */
const defaultSize = 200;

/** Minimum size of a drawn shape (slide units). A smaller one was drawn by accident. */
const minDrag = 4;

/** Opacity of the preview of what a tap would add. */
const hintAlpha = 0.35;

/** Adds a text where the user taps, or a shape with a tap or a drag. */
export class AddObjectTool extends EngineTool {
  #from: Point | undefined;
  #carrying: DragSampler | undefined;
  #sketch: Sketch | undefined;
  readonly #hint = new Sketch();

  override willTurnOffOrSuspend(): void {
    super.willTurnOffOrSuspend();
    this.#drop();
    this.project.board.live.hide(this.#hint);
  }

  addObjectTapAction({ state, location, isPrimary }: EngineTapEvent): void {
    const { project } = this;
    if (state.value !== State.Ended || !isPrimary) return;
    const place = this.toSlide(location);
    if (project.mode === EditorMode.AddText) project.texts?.tap(place);
    else if (project.mode === EditorMode.AddShape) {
      project.board.live.hide(this.#hint);
      this.#put(this.#shapeAround(place));
    }
  }

  addObjectDragAction({ state, location, translation }: EngineGestureEvent): void {
    const { project } = this;
    if (project.mode !== EditorMode.AddShape) return;
    if (state.value === State.Began) {
      const start = { x: location.x - translation.x, y: location.y - translation.y };
      this.#from = project.isTaken(start) ? undefined : this.toSlide(start);
    }
    if (!this.#from) return;
    if (state.value === State.Began || state.value === State.Changed) {
      const record = this.#shape(this.#from, this.toSlide(location));
      project.board.live.hide(this.#hint);
      this.#sketch ??= new Sketch();
      this.#sketch.item = new Item(record, project.kinds.of(record)!);
      project.board.live.show(this.#sketch);
      this.#carrying ??= new DragSampler();
      this.#carrying.note(multiply(record.transform ?? identity, scale(record.width || 1, record.height || 1)));
      return;
    }
    const movement = this.#carrying?.finish();
    const record = this.#drop();
    if (record && state.value === State.Ended) this.#put(record, movement);
  }

  /** Shows a preview under the mouse of the shape that a tap would add. */
  hoverAction({ state, location }: EngineGestureEvent): void {
    const { project } = this;
    const { live } = project.board;
    const isThere = state.value === State.Began || state.value === State.Changed;
    if (!isThere || this.#from || project.isReadonly || project.mode !== EditorMode.AddShape) live.hide(this.#hint);
    else {
      const record = { ...this.#shapeAround(this.toSlide(location)), alpha: hintAlpha };
      this.#hint.item = new Item(record, project.kinds.of(record)!);
      live.show(this.#hint);
    }
  }

  #drop(): ShapeRecord | undefined {
    const sketch = this.#sketch;
    this.#from = undefined;
    this.#sketch = undefined;
    this.#carrying = undefined;
    if (sketch) this.project.board.live.hide(sketch);
    return sketch?.item?.record as ShapeRecord | undefined;
  }

  #put(record: ShapeRecord, movement?: Movement): void {
    const { project } = this;
    if (Math.max(record.width, record.height) < minDrag) return;
    if (!project.run([{ type: 'put', record }], undefined, movement)) return;
    if (!project.settings.get('switchToSelectToolAfterAddingShape')) return;
    project.switchTool(WhiteboardTool.Hand);
    project.selection.select([record.id]);
  }

  #shapeAround({ x, y }: Point): ShapeRecord {
    const half = defaultSize / 2;
    return this.#shape({ x: x - half, y: y - half }, { x: x + half, y: y + half });
  }

  /** A line leads from the start of the drag to its end, so it may be mirrored. All other shapes stay upright. */
  #shape(from: Point, to: Point): ShapeRecord {
    const { settings, toolSettings, slides, document, keys } = this.project;
    let [width, height] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
    if (keys.get('isShiftPressed')) width = height = Math.max(width, height);
    const shapeType = toolSettings.get('shapeType');
    const isLine = isOpenShape(shapeType);
    const [sideX, sideY] = isLine ? [to.x < from.x ? -1 : 1, to.y < from.y ? -1 : 1] : [1, 1];
    const corner = isLine ? from : { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y) };
    const borderStyle = toolSettings.get('shapeBorderStyle');
    const fillColor = toolSettings.get('shapeFillColor');
    return {
      kind: 'shape',
      id: crypto.randomUUID(),
      slide: slides.currentId,
      order: document.topOrder + 1,
      transform: [sideX, 0, 0, sideY, Math.round(corner.x), Math.round(corner.y)],
      width: Math.round(width),
      height: Math.round(height),
      shapeType,
      ...(fillColor.alpha > 0 && { fillColor: colorToHex(fillColor) }),
      borderColor: colorToHex(toolSettings.get('shapeBorderColor')),
      borderWidth: borderStyle === ShapeBorderStyle.None ? 0 : toolSettings.get('shapeBorderWidth'),
      borderStyle,
      endCapA: toolSettings.get('shapeEndCapAType'),
      endCapB: toolSettings.get('shapeEndCapBType'),
      ...(settings.get('addShadowToNewShapes') && { hasShadow: true }),
    };
  }
}

/** Preview of the object that will be added. */
class Sketch implements LivePainter {
  item: Item | undefined;

  boxOf(): Box | undefined {
    return this.item?.box;
  }

  draw(context: CanvasRenderingContext2D, surface: Surface): void {
    this.item?.draw(context, surface);
  }
}
