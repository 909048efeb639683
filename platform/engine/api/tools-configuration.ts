import type { EngineColor } from '../color.ts';
import type { Project } from '../project.ts';
import {
  columnUsers,
  type DrawingSettings,
  defaultDrawingSettings,
  type ToolSettings,
  thicknessOf,
} from '../tool-settings.ts';
import { type Exposed, expose } from './exposed.ts';
import { Handle } from './handle.ts';

/** One user's drawing settings, as scripts see them. */
export type UserDrawingSettings = Exposed<DrawingSettings, 'lineType' | 'pencilHardness'>;

export const defaultUserDrawingSettings: Readonly<UserDrawingSettings> = Object.freeze(outward(defaultDrawingSettings));

const enums = [
  'drawToolSplitMode',
  'shapeType',
  'shapeBorderStyle',
  'shapeEndCapAType',
  'shapeEndCapBType',
  'cutOutMode',
  'pointerType',
] as const satisfies (keyof ToolSettings)[];

const settings = [
  ...enums,
  'isZoomEnabled',
  'isZoomMode',
  'eraseOnlyDrawings',
  'shapeFillColor',
  'shapeBorderColor',
  'shapeBorderWidth',
  'floodFillColor',
  'pointerScaleFactor',
] as const satisfies (keyof ToolSettings)[];

const users = ['singleUserDrawing', ...columnUsers] as const;

const drawingEnums = ['lineType', 'pencilHardness'] as const;

const drawing = [
  ...drawingEnums,
  'penColor',
  'pencilColor',
  'highlighterColor',
  'penThickness',
  'pencilThickness',
  'highlighterThickness',
  'eraserThickness',
] as const satisfies (keyof DrawingSettings)[];

/** The settings of all tools. Those of the single user are also properties of this object itself. */
export type ToolsConfiguration = DrawingAliases &
  Exposed<Pick<ToolSettings, (typeof settings)[number]>, (typeof enums)[number]> &
  Exposed<Pick<DrawingSettings, (typeof drawing)[number]>, (typeof drawingEnums)[number]> &
  Record<(typeof users)[number], UserDrawingSettings>;

export function createToolsConfiguration(project: Project): ToolsConfiguration {
  const { toolSettings } = project;
  const handle = new DrawingAliases(project);
  expose(handle, settings, toolSettings, enums);
  const single = {
    get: (name: (typeof drawing)[number]) => project.drawing[name],
    set: (name: (typeof drawing)[number], value: unknown) => project.setDrawing({ [name]: value }),
  };
  expose(handle, drawing, single, drawingEnums);
  expose(handle, users, {
    get: (name) => outward(toolSettings.get(name)),
    set: (name, value: UserDrawingSettings) => toolSettings.set(name, inward(value)),
  });
  return handle as ToolsConfiguration;
}

/** Additional names for settings of the single user. */
class DrawingAliases extends Handle {
  readonly #project: Project;

  constructor(project: Project) {
    super();
    this.#project = project;
  }

  get drawFillColor(): EngineColor {
    return this.#project.drawing.fillColor;
  }

  set drawFillColor(fillColor: EngineColor) {
    this.#project.setDrawing({ fillColor });
  }

  /** Thickness for the current type of line. */
  get currentLineThickness(): number {
    return this.#project.drawing[thicknessOf(this.#project.drawing.lineType)];
  }

  set currentLineThickness(thickness: number) {
    this.#project.setDrawing({ [thicknessOf(this.#project.drawing.lineType)]: thickness });
  }
}

function outward(settings: DrawingSettings): UserDrawingSettings {
  const { lineType, pencilHardness } = settings;
  return { ...settings, lineType: { value: lineType }, pencilHardness: { value: pencilHardness } };
}

function inward(settings: UserDrawingSettings): DrawingSettings {
  const { lineType, pencilHardness } = settings;
  return { ...settings, lineType: lineType.value, pencilHardness: pencilHardness.value };
}
