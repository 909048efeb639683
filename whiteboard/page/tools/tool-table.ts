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
import { type VisibilityState, WhiteboardTool } from '#whiteboard';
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
  /** Another tool of the engine that is shown as this one. */
  also?: WhiteboardTool;
  name: WhiteboardMessageId;
  icon: string;
  /** The key that takes it up. */
  hotkey: string;
  /** What the whiteboard says of it; without one it is always there. */
  flag?: keyof VisibilityState;
  /** What can be set, shown above the toolbar while the tool is in hand. */
  Options?: ComponentType;
  /** The tool begins a new group on the toolbar. */
  startsGroup?: boolean;
}

/** The tools on the toolbar, in their order. A new tool is a row here, and its texts. */
export const toolTable: readonly ToolRow[] = [
  { tool: WhiteboardTool.Hand, name: 'tool.select', icon: select, hotkey: 'V', Options: SelectOptions },
  {
    tool: WhiteboardTool.Pen,
    name: 'tool.pen',
    icon: pen,
    hotkey: 'D',
    flag: 'showPenTool',
    Options: PenOptions,
    startsGroup: true,
  },
  {
    tool: WhiteboardTool.Pencil,
    name: 'tool.pencil',
    icon: pencil,
    hotkey: 'N',
    flag: 'showPencilTool',
    Options: PencilOptions,
  },
  {
    tool: WhiteboardTool.Highlighter,
    name: 'tool.highlighter',
    icon: highlighter,
    hotkey: 'H',
    flag: 'showHighlighterTool',
    Options: HighlighterOptions,
  },
  {
    tool: WhiteboardTool.GlobalEraser,
    also: WhiteboardTool.LocalEraser,
    name: 'tool.eraser',
    icon: eraser,
    hotkey: 'E',
    flag: 'showEraserTool',
    Options: EraserOptions,
  },
  {
    tool: WhiteboardTool.AddShape,
    name: 'tool.shape',
    icon: shape,
    hotkey: 'S',
    flag: 'showShapeTool',
    Options: ShapeOptions,
    startsGroup: true,
  },
  {
    tool: WhiteboardTool.AddText,
    name: 'tool.text',
    icon: text,
    hotkey: 'T',
    flag: 'showTextTool',
    Options: TextOptions,
  },
  {
    tool: WhiteboardTool.FloodFill,
    name: 'tool.fill',
    icon: fill,
    hotkey: 'G',
    flag: 'showFillTool',
    Options: FillOptions,
  },
  {
    tool: WhiteboardTool.CutOut,
    name: 'tool.cutOut',
    icon: cutOut,
    hotkey: 'C',
    flag: 'showCutoutTool',
    Options: CutOutOptions,
  },
  {
    tool: WhiteboardTool.Pointer,
    name: 'tool.pointer',
    icon: pointer,
    hotkey: 'P',
    flag: 'showPointerTool',
    Options: PointerOptions,
    startsGroup: true,
  },
  { tool: WhiteboardTool.Zoom, name: 'tool.move', icon: move, hotkey: 'Z', flag: 'showZoomTool' },
];

export function rowOfTool(tool: WhiteboardTool): ToolRow | undefined {
  return toolTable.find((row) => row.tool === tool || row.also === tool);
}
