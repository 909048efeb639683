import { linkAddress } from '#common';
import type { ActionOptions } from '../api/actions.ts';
import { unionBox } from '../boxes.ts';
import { black, colorToHex, type EngineColor, hexToColor, white } from '../color.ts';
import { align, group, remove, type Side, setField, stack, straighten, ungroup } from '../editing/arrange.ts';
import { duplicate } from '../editing/copying.ts';
import { middleOf } from '../editing/handles.ts';
import { TransformKind } from '../editing/object-drag.ts';
import { isOpenShape } from '../kinds/shape-outlines.ts';
import type { Project } from '../project.ts';
import type {
  Change,
  EquationRecord,
  ObjectRecord,
  ShapeRecord,
  SlideRecord,
  TextRecord,
  Transform,
} from '../records/index.ts';
import type { Item } from '../render/item.ts';
import { lengthOf, lookOfCharacter, withLook } from '../text/rich-text.ts';
import { move, rotate, scale } from '../transform.ts';
import { ShapeBorderStyle, WhiteboardTool } from '../vocabulary.ts';
import { canZoomStep, zoomStep, zoomToFit } from '../zooming.ts';
import { canPaste, copySelection, paste } from './clipboard.ts';

/** The arrow keys, and how far they move the selection with Shift and without it (slide units). */
const arrows = { ArrowLeft: [-1, 0], ArrowRight: [1, 0], ArrowUp: [0, -1], ArrowDown: [0, 1] } as const;
const [shortWay, longWay] = [1, 10];

/** Border width for a shape that had no border (slide units). */
const defaultBorder = 4;

/** Actions on the objects of a board and on the view, by the names that scripts use. */
export function objectActions(project: Project): Record<string, ActionOptions> {
  const { selection } = project;
  const isSelected = () => !selection.isEmpty;
  const isEditable = () => isSelected() && !project.isReadonly;
  /** An action that changes the selected objects. */
  const edit = (perform: ActionOptions['perform'], keys?: ActionOptions['keys']): ActionOptions => {
    return { isEnabled: isEditable, perform, ...(keys && { keys }) };
  };
  const several = (perform: () => void, keys?: ActionOptions['keys']): ActionOptions => {
    return { ...edit(perform, keys), isEnabled: () => isEditable() && unitsOf(project) > 1 };
  };
  const transform = (kind: TransformKind, by: (middle: { x: number; y: number }) => Transform): ActionOptions =>
    edit(() => {
      const { frame } = selection;
      if (frame) selection.transformBy(kind, by(middleOf(frame)));
    });
  /** An action that switches a field on or off. It counts as on if the first of the selected objects has it. */
  const toggle = (field: string): ActionOptions => ({
    ...edit((isOn) => setField(project, field, isOn ? true : undefined)),
    value: () => Boolean(selection.items[0]?.record[field as 'hasShadow']),
  });
  const lineUp = (side: Side) => several(() => align(project, side));

  return {
    selectAll: {
      isEnabled: () => project.scene.items.some(({ record, isSeen }) => isSeen && !record.isBackground),
      perform: () => {
        project.switchTool(WhiteboardTool.Hand);
        selection.selectAll();
      },
      keys: { 'Control+A': undefined, 'Command+A': undefined },
    },
    deselectAll: { isEnabled: isSelected, perform: () => selection.deselectAll(), keys: { Escape: undefined } },
    activateGraphicObject: {
      isEnabled: () => isEditable() && selection.ids.size === 1 && selection.items[0]?.kind.canActivate === true,
      perform: () => selection.activate(selection.items[0]?.id),
      keys: { '\r': undefined },
    },
    copy: {
      isEnabled: isSelected,
      perform: () => copySelection(project),
      keys: { 'Control+C': undefined, 'Command+C': undefined },
    },
    paste: {
      isEnabled: () => canPaste() && !project.isReadonly,
      perform: () => paste(project),
      keys: { 'Control+V': undefined, 'Command+V': undefined },
    },
    duplicate: edit(() => duplicate(project), { 'Control+D': undefined, 'Command+D': undefined }),
    dragACopy: toggle('dragsACopy'),
    deleteSelection: edit(() => remove(project), { '\b': undefined }),
    deleteAll: {
      isEnabled: () => project.scene.items.some(({ isSeen }) => isSeen) && !project.isReadonly,
      perform: () => remove(project, project.scene.items),
    },
    /** Not for scripts: only the arrow keys use this. */
    moveSelection: edit(
      (way) => {
        const [x, y] = way as readonly [number, number];
        selection.transformBy(TransformKind.Move, move(x, y));
      },
      Object.fromEntries(
        Object.entries(arrows).flatMap(([key, [x, y]]) => [
          [key, [x * longWay, y * longWay]],
          [`Shift+${key}`, [x * shortWay, y * shortWay]],
        ]),
      ),
    ),

    zoomIn: { isEnabled: () => canZoomStep(project, true), perform: () => zoomStep(project, true) },
    zoomOut: { isEnabled: () => canZoomStep(project, false), perform: () => zoomStep(project, false) },
    zoomToFitContent: {
      isEnabled: () => project.scene.items.some(({ isSeen }) => isSeen),
      perform: () => {
        const seen = project.scene.items.filter(({ isSeen }) => isSeen);
        // A single small drawing isn't enlarged.
        zoomToFit(project, seen.map(({ bounds }) => bounds).reduce(unionBox), 1);
      },
    },
    // A frame that follows the view is always in it.
    zoomToFitCamera: {
      isEnabled: () => !project.views.isCameraFollowing,
      perform: () => zoomToFit(project, cameraOf(project)),
    },
    zoomToFitCameraIfNeeded: {
      isEnabled: () => !project.views.isCameraFollowing && !seesCamera(project),
      perform: () => zoomToFit(project, cameraOf(project)),
    },

    toggleCameraIsFollowingZoom: {
      isEnabled: () => !project.isReadonly,
      perform: (isOn) => {
        project.views.isCameraFollowing = Boolean(isOn);
      },
      value: () => project.views.isCameraFollowing,
    },

    straighten: edit(() => straighten(project)),
    rotateLeft: transform(TransformKind.Rotate, (middle) => rotate(-Math.PI / 2, middle)),
    rotateRight: transform(TransformKind.Rotate, (middle) => rotate(Math.PI / 2, middle)),
    flipHorizontally: transform(TransformKind.Resize, (middle) => scale(-1, 1, middle)),
    flipVertically: transform(TransformKind.Resize, (middle) => scale(1, -1, middle)),
    bringToFront: edit(() => stack(project, 'front')),
    bringForward: edit(() => stack(project, 'forward')),
    bringBackward: edit(() => stack(project, 'backward')),
    bringToBack: edit(() => stack(project, 'back')),
    group: several(() => group(project), { 'Control+G': undefined, 'Command+G': undefined }),
    ungroup: {
      ...edit(() => ungroup(project), { 'Shift+Control+G': undefined, 'Shift+Command+G': undefined }),
      isEnabled: () => isEditable() && selection.items.some(({ record }) => project.scene.topGroupOf(record)),
    },
    alignMinX: lineUp('minX'),
    alignMidX: lineUp('midX'),
    alignMaxX: lineUp('maxX'),
    alignMinY: lineUp('minY'),
    alignMidY: lineUp('midY'),
    alignMaxY: lineUp('maxY'),

    toggleLockTransformation: toggle('transformationLocked'),
    toggleLockRotation: toggle('rotationLocked'),
    toggleLockScale: toggle('scaleLocked'),
    toggleLockHorizontal: toggle('xTranslationLocked'),
    toggleLockVertical: toggle('yTranslationLocked'),
    toggleRotationSnapping: toggle('rotationSnappingEnabled'),
    toggleShadowVisibility: toggle('hasShadow'),
    toggleBackground: toggle('isBackground'),
    setLink: {
      ...edit((link) => setField(project, 'link', linkAddress(String(link ?? '')))),
      value: () => selection.items[0]?.record.link ?? '',
    },
    setAlpha: {
      ...edit((alpha) => setField(project, 'alpha', alpha === 1 ? undefined : alpha)),
      value: () => selection.items[0]?.record.alpha ?? 1,
    },
    ...lookActions(project, isEditable),
  };
}

/** Actions for colours and widths. Each kind has its own fields for them, or none. */
function lookActions(project: Project, isEditable: () => boolean): Record<string, ActionOptions> {
  const { selection } = project;
  const look = (fields: Readonly<Record<string, string>>, fallback: unknown, isColor: boolean): ActionOptions => {
    const accepts = ({ record }: Item) =>
      record.kind in fields && !(fields[record.kind] === 'fillColor' && isOpenShape((record as ShapeRecord).shapeType));
    return {
      isEnabled: () => isEditable() && selection.items.some(accepts),
      perform: (argument) => {
        const value = isColor ? colorToHex(argument as EngineColor) : argument;
        project.run(
          selection.items.filter(accepts).flatMap(({ record }) => changesOfLook(record, fields[record.kind]!, value)),
        );
      },
      value: () => {
        const record = selection.items.find(accepts)?.record;
        const value = record?.[fields[record.kind] as keyof typeof record];
        if (value === undefined) return isColor && record ? { ...(fallback as EngineColor), alpha: 0 } : fallback;
        return isColor ? hexToColor(String(value)) : value;
      },
    };
  };
  const texts = () => selection.items.flatMap(({ record }) => (record.kind === 'text' ? (record as TextRecord) : []));
  const equations = () =>
    selection.items.flatMap(({ record }) => (record.kind === 'equation' ? (record as EquationRecord) : []));
  return {
    setFillColor: look({ shape: 'fillColor', fill: 'color', text: 'backgroundColor' }, white, true),
    setBorderColor: look({ shape: 'borderColor', stroke: 'color' }, black, true),
    setBorderWidth: look({ shape: 'borderWidth', stroke: 'thickness' }, 2, false),
    setTextColor: {
      isEnabled: () => isEditable() && texts().length + equations().length > 0,
      perform: (argument) => {
        const color = colorToHex(argument as EngineColor);
        project.run([
          ...texts().map(({ id, text }): Change => {
            return { type: 'set', id, field: 'text', value: withLook(text, 0, lengthOf(text), { color }) };
          }),
          ...equations().map(({ id }): Change => ({ type: 'set', id, field: 'color', value: color })),
        ]);
      },
      value: () => {
        const [first] = texts();
        const color = first ? lookOfCharacter(first.text, 0).color : equations()[0]?.color;
        return color ? hexToColor(color) : black;
      },
    },
  };
}

/** The changes that set a field. Any choice for a border also makes the border of a shape visible. */
export function changesOfLook(record: ObjectRecord, field: string, value: unknown): Change[] {
  const { id, kind } = record;
  // Without a colour a filled area would be an invisible object.
  if (kind === 'fill' && isTransparent(value)) return [{ type: 'remove', id }];
  const isEmpty = /^(fill|background)Color$/.test(field) && isTransparent(value);
  const chosen: Change = { type: 'set', id, field, ...(!isEmpty && { value }) };
  const { borderStyle, borderWidth } = record as Partial<ShapeRecord>;
  if (!field.startsWith('border') || borderStyle !== ShapeBorderStyle.None) return [chosen];
  const solid: Change = { type: 'set', id, field: 'borderStyle', value: ShapeBorderStyle.Solid };
  if (field === 'borderWidth' || borderWidth) return [chosen, solid];
  return [chosen, solid, { type: 'set', id, field: 'borderWidth', value: defaultBorder }];
}

function isTransparent(value: unknown): boolean {
  return typeof value === 'string' && /^#......00$/.test(value);
}

/** Number of selected objects, where a group counts as one. */
function unitsOf({ selection, scene }: Project): number {
  return new Set(selection.items.map(({ id, record }) => scene.topGroupOf(record) ?? id)).size;
}

function cameraOf({ document, slides, record }: Project) {
  const slide = document.record(slides.currentId) as SlideRecord | undefined;
  const { x, y, width, height } = slide?.camera ?? { x: 0, y: 0, ...record.size };
  return { left: x, top: y, right: x + width, bottom: y + height };
}

function seesCamera(project: Project): boolean {
  const camera = cameraOf(project);
  const { view, size } = project.board;
  return (
    camera.left >= view.x &&
    camera.top >= view.y &&
    camera.right <= view.x + size.width / view.zoom &&
    camera.bottom <= view.y + size.height / view.zoom
  );
}
