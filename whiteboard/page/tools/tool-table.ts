import select from '@mdi/svg/svg/cursor-default-outline.svg';
import eraser from '@mdi/svg/svg/eraser.svg';
import fill from '@mdi/svg/svg/format-color-fill.svg';
import text from '@mdi/svg/svg/format-text.svg';
import pen from '@mdi/svg/svg/fountain-pen-tip.svg';
import move from '@mdi/svg/svg/hand-back-right-outline.svg';
import pointer from '@mdi/svg/svg/laser-pointer.svg';
import pencil from '@mdi/svg/svg/lead-pencil.svg';
import highlighter from '@mdi/svg/svg/marker.svg';
import cutOut from '@mdi/svg/svg/scissors-cutting.svg';
import shape from '@mdi/svg/svg/shape-outline.svg';
import type { ComponentType } from 'react';
import type { WhiteboardMessageId } from '#i18n/whiteboard';
import { WhiteboardTool } from '#whiteboard';
import { CutOutOptions } from './cut-out-options.tsx';
import { EraserOptions } from './eraser-options.tsx';
import { FillOptions } from './fill-options.tsx';
import { HighlighterOptions, PencilOptions, PenOptions } from './ink-options.tsx';
import { PointerOptions } from './pointer-options.tsx';
import { SelectOptions } from './select-options.tsx';
import { ShapeOptions } from './shape-options.tsx';
import { TextOptions } from './text-options.tsx';

export interface ToolRow {
  tool: WhiteboardTool;
  /** Another tool of the engine that is shown as this one, too. */
  also?: WhiteboardTool;
  name: WhiteboardMessageId;
  icon: string;
  /** Settings that are shown above the toolbar while the tool is selected. */
  Options?: ComponentType;
  /** The tool begins a new group on the toolbar. */
  startsGroup?: boolean;
}

/**
 * The tools on the toolbar, in their order. A new tool needs a row here, its texts, and a member of `WhiteboardTool`, for
 * which the compiler then asks in other tables. If none of the `EngineToolType`s handles its gestures, it also needs a
 * new one of these, with a class in the engine's `toolClasses` and one in `whiteboard/objects`.
 */
export const toolTable: readonly ToolRow[] = [
  { tool: WhiteboardTool.Hand, name: 'tool.select', icon: select, Options: SelectOptions },
  { tool: WhiteboardTool.Pen, name: 'tool.pen', icon: pen, Options: PenOptions, startsGroup: true },
  { tool: WhiteboardTool.Pencil, name: 'tool.pencil', icon: pencil, Options: PencilOptions },
  { tool: WhiteboardTool.Highlighter, name: 'tool.highlighter', icon: highlighter, Options: HighlighterOptions },
  {
    tool: WhiteboardTool.GlobalEraser,
    also: WhiteboardTool.LocalEraser,
    name: 'tool.eraser',
    icon: eraser,
    Options: EraserOptions,
  },
  { tool: WhiteboardTool.AddShape, name: 'tool.shape', icon: shape, Options: ShapeOptions, startsGroup: true },
  { tool: WhiteboardTool.AddText, name: 'tool.text', icon: text, Options: TextOptions },
  { tool: WhiteboardTool.FloodFill, name: 'tool.fill', icon: fill, Options: FillOptions },
  { tool: WhiteboardTool.CutOut, name: 'tool.cutOut', icon: cutOut, Options: CutOutOptions },
  { tool: WhiteboardTool.Pointer, name: 'tool.pointer', icon: pointer, Options: PointerOptions, startsGroup: true },
  { tool: WhiteboardTool.Zoom, name: 'tool.move', icon: move },
];

export function rowOfTool(tool: WhiteboardTool): ToolRow | undefined {
  return toolTable.find((row) => row.tool === tool || row.also === tool);
}
