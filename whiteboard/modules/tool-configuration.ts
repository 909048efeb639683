/*
 * Exposes the engine's tool settings as fields that can be read and written, with no copy of the
 * rules that govern them. The fields reach the engine through the project's toolsConfiguration,
 * and one notification concerns them all. Each colour appears twice, as an engine colour and as
 * hexadecimal text, and both lead to the same engine property.
 */
import {
  black,
  blackHex,
  CutOutMode,
  colorToHex,
  DrawSplitMode,
  defaultUserDrawingSettings,
  type EngineColor,
  hexToColor,
  LaserPointerType,
  LineType,
  NotificationDomain,
  PencilHardness,
  ShapeBorderStyle,
  ShapeEndCapType,
  ShapeType,
  type ToolsConfiguration,
  ToolsConfigurationNotification,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { fieldsOf, type StateOf, type WritableField } from './fields.ts';

/**
 * Together with the shape colours below, these are the only names that color and hex accept, so a
 * setting that isn't a colour can't be passed to them by mistake.
 */
type ColorName = 'penColor' | 'pencilColor' | 'highlighterColor' | 'drawFillColor';
type ShapeColorName = 'shapeFillColor' | 'shapeBorderColor' | 'floodFillColor';

/**
 * Binds the two helpers to the place in the project where the settings live, so each field below
 * needs only its name and defaults.
 */
const { value, choice } = fieldsOf<ProjectContext, ToolsConfiguration>((context) => context.toolsConfiguration);
/**
 * Typed as EngineColor, so that the field takes other colours and not just the type of the
 * constant.
 */
const color = (name: ColorName | ShapeColorName) => value(name, black as EngineColor);

/** The same colour in hexadecimal form. */
function hex(name: ColorName | ShapeColorName): WritableField<ProjectContext, string> {
  return {
    // Reads the engine's colour each time instead of storing the text, so a change made through
    // the colour field shows here too.
    read: ({ toolsConfiguration }) => colorToHex(toolsConfiguration[name]),
    // Assigns to the engine's property directly. It needs a project context, which the caller
    // passes in.
    write: ({ toolsConfiguration }, text) => {
      toolsConfiguration[name] = hexToColor(text);
    },
    fallback: blackHex,
    initial: blackHex,
  };
}

/**
 * Settings that take one of a fixed set of options use choice; numbers, flags, colours and the
 * drawing settings of the users use value. A new colour needs two entries, one with color and one
 * with hex.
 */
const fields = {
  isZoomEnabled: value('isZoomEnabled', false, true),
  isZoomMode: value('isZoomMode', false),
  drawToolSplitMode: choice('drawToolSplitMode', DrawSplitMode.None),
  singleUserDrawing: value('singleUserDrawing', defaultUserDrawingSettings),
  firstUserDrawing: value('firstUserDrawing', defaultUserDrawingSettings),
  secondUserDrawing: value('secondUserDrawing', defaultUserDrawingSettings),
  thirdUserDrawing: value('thirdUserDrawing', defaultUserDrawingSettings),
  fourthUserDrawing: value('fourthUserDrawing', defaultUserDrawingSettings),
  lineType: choice('lineType', LineType.Unknown, LineType.Pen),
  penColor: color('penColor'),
  penColorHex: hex('penColor'),
  pencilColor: color('pencilColor'),
  pencilColorHex: hex('pencilColor'),
  highlighterColor: color('highlighterColor'),
  highlighterColorHex: hex('highlighterColor'),
  drawFillColor: color('drawFillColor'),
  drawFillColorHex: hex('drawFillColor'),
  penThickness: value('penThickness', 2),
  pencilThickness: value('pencilThickness', 2),
  highlighterThickness: value('highlighterThickness', 2),
  eraserThickness: value('eraserThickness', 2, 16),
  currentLineThickness: value('currentLineThickness', 2),
  pencilHardness: choice('pencilHardness', PencilHardness.HB),
  eraseOnlyDrawings: value('eraseOnlyDrawings', false),
  shapeType: choice('shapeType', ShapeType.Default),
  shapeFillColor: color('shapeFillColor'),
  shapeFillColorHex: hex('shapeFillColor'),
  shapeBorderColor: color('shapeBorderColor'),
  shapeBorderColorHex: hex('shapeBorderColor'),
  shapeBorderWidth: value('shapeBorderWidth', 2),
  shapeBorderStyle: choice('shapeBorderStyle', ShapeBorderStyle.Default),
  shapeEndCapAType: choice('shapeEndCapAType', ShapeEndCapType.Default),
  shapeEndCapBType: choice('shapeEndCapBType', ShapeEndCapType.Default),
  cutOutMode: choice('cutOutMode', CutOutMode.Default),
  floodFillColor: color('floodFillColor'),
  floodFillColorHex: hex('floodFillColor'),
  pointerScaleFactor: value('pointerScaleFactor', 1),
  pointerType: choice('pointerType', LaserPointerType.LaserSmall, LaserPointerType.Hand),
};

/**
 * Derived from the fields, so an added field shows up here and in the defaults below by itself.
 */
export type ToolConfigurationState = StateOf<typeof fields>;
export const defaultToolConfigurationState: Readonly<ToolConfigurationState> = initialStateOf(fields);

/**
 * The notification doesn't name the setting that changed, so all fields are listed as concerned.
 */
const ToolConfigurationFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.ToolsConfiguration]: { [ToolsConfigurationNotification.DidChange]: 'all' },
});

/** The settings of the drawing tools. */
export class ToolConfigurationModule extends ToolConfigurationFields {}
