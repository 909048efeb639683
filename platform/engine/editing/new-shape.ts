import type { Point } from '#common';
import { colorToHex } from '../color.ts';
import { isOpenShape } from '../kinds/shape-outlines.ts';
import type { Movement } from '../movement.ts';
import type { Project } from '../project.ts';
import type { ShapeRecord } from '../records/index.ts';
import { ShapeBorderStyle, WhiteboardTool } from '../vocabulary.ts';

/** Size of a shape that a tap adds (slide units). */
const defaultSize = 200;

/** Minimum size of a drawn shape (slide units). A smaller one was drawn by accident. */
const minDrag = 4;

/** Adds a shape to the board. Returns whether it did. */
export function putShape(project: Project, record: ShapeRecord, movement?: Movement): boolean {
  if (Math.max(record.width, record.height) < minDrag) return false;
  if (!project.run([{ type: 'put', record }], undefined, movement)) return false;
  if (project.settings.get('switchToSelectToolAfterAddingShape')) {
    project.switchTool(WhiteboardTool.Hand);
    project.selection.select([record.id]);
  }
  return true;
}

/** A shape of the default size around a point. */
export function shapeAround(project: Project, { x, y }: Point): ShapeRecord {
  const half = defaultSize / 2;
  return newShape(project, { x: x - half, y: y - half }, { x: x + half, y: y + half });
}

/**
 * Creates a shape with the settings of the tool. A line leads from the start of the drag to its end, so it may be
 * mirrored. All other shapes stay upright.
 */
export function newShape(project: Project, from: Point, to: Point): ShapeRecord {
  const { settings, toolSettings, slides, document, keys } = project;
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
