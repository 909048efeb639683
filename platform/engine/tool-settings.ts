import { black, type EngineColor } from './color.ts';
import {
  CutOutMode,
  DrawSplitMode,
  LaserPointerType,
  LineType,
  PencilHardness,
  ShapeBorderStyle,
  ShapeEndCapType,
  ShapeType,
} from './vocabulary.ts';

/** How one user draws. Thicknesses are in slide units. */
export interface DrawingSettings {
  lineType: LineType;
  penColor: EngineColor;
  pencilColor: EngineColor;
  highlighterColor: EngineColor;
  fillColor: EngineColor;
  penThickness: number;
  pencilThickness: number;
  highlighterThickness: number;
  eraserThickness: number;
  pencilHardness: PencilHardness;
}

export const defaultDrawingSettings: Readonly<DrawingSettings> = Object.freeze({
  lineType: LineType.Pen,
  penColor: black,
  pencilColor: black,
  highlighterColor: black,
  fillColor: black,
  penThickness: 2,
  pencilThickness: 2,
  highlighterThickness: 2,
  eraserThickness: 2,
  pencilHardness: PencilHardness.HB,
});

/** Settings of a project's tools. Each column of a split screen belongs to another user. */
export const defaultToolSettings = {
  isZoomEnabled: true,
  isZoomMode: false,
  drawToolSplitMode: DrawSplitMode.None as DrawSplitMode,
  singleUserDrawing: { ...defaultDrawingSettings, eraserThickness: 16 } as DrawingSettings,
  firstUserDrawing: defaultDrawingSettings as DrawingSettings,
  secondUserDrawing: defaultDrawingSettings as DrawingSettings,
  thirdUserDrawing: defaultDrawingSettings as DrawingSettings,
  fourthUserDrawing: defaultDrawingSettings as DrawingSettings,
  eraseOnlyDrawings: false,
  shapeType: ShapeType.Default as ShapeType,
  shapeFillColor: black as EngineColor,
  shapeBorderColor: black as EngineColor,
  shapeBorderWidth: 2,
  shapeBorderStyle: ShapeBorderStyle.Default as ShapeBorderStyle,
  shapeEndCapAType: ShapeEndCapType.Default as ShapeEndCapType,
  shapeEndCapBType: ShapeEndCapType.Default as ShapeEndCapType,
  cutOutMode: CutOutMode.Default as CutOutMode,
  floodFillColor: black as EngineColor,
  pointerScaleFactor: 1,
  pointerType: LaserPointerType.Hand as LaserPointerType,
};
export type ToolSettings = typeof defaultToolSettings;

/** The users of a split screen, from the left column to the right one. */
export const columnUsers = ['firstUserDrawing', 'secondUserDrawing', 'thirdUserDrawing', 'fourthUserDrawing'] as const;

const thicknesses = {
  [LineType.Pen]: 'penThickness',
  [LineType.Pencil]: 'pencilThickness',
  [LineType.Highlighter]: 'highlighterThickness',
  [LineType.Eraser]: 'eraserThickness',
  [LineType.Unknown]: 'penThickness',
} as const;

const colors = {
  [LineType.Pen]: 'penColor',
  [LineType.Pencil]: 'pencilColor',
  [LineType.Highlighter]: 'highlighterColor',
  [LineType.Eraser]: 'penColor',
  [LineType.Unknown]: 'penColor',
} as const;

/** Name of the setting for the thickness of this type of line. */
export function thicknessOf(lineType: LineType): (typeof thicknesses)[LineType] {
  return thicknesses[lineType];
}

export function colorOf(lineType: LineType): (typeof colors)[LineType] {
  return colors[lineType];
}
