import {
  type DrawSplitMode,
  ProjectOrientation,
  ProjectRatio,
  type ScreenSize,
  WhiteboardSDK,
  WhiteboardTool,
} from '#whiteboard';
import { addObjects } from '#whiteboard/objects';
import { addText } from '#whiteboard/text';
import { type BoardHost, findHost } from '../host/index.ts';
import { BoardDocument } from './board-document.ts';
import { boardStore } from './board-state.ts';
import { Keeper } from './keeper.ts';
import { questions } from './questions.ts';

export const canvasId = 'whiteboard-canvas';
export const underlayId = 'whiteboard-underlay-container';

/** The one object through which the page drives its whiteboard, and what is kept of it. */
export class Board {
  readonly sdk = new WhiteboardSDK();
  readonly host: BoardHost;
  readonly document = new BoardDocument(this.sdk);
  readonly keeper: Keeper;

  constructor(host: BoardHost) {
    this.host = host;
    this.keeper = new Keeper({
      host,
      document: this.document,
      questions,
      tell: (keeping, problem) => boardStore.setState({ keeping, problem }),
    });
  }

  /** Whoever is quick may draw before the kept board is there. */
  async start(): Promise<void> {
    const { sdk } = this;
    const { setState } = boardStore;
    await sdk.initialize({
      whiteboardCanvasId: canvasId,
      whiteboardUnderlayContainerId: underlayId,
      onEditorStateChange: (editor) => setState({ editor }),
      onActionsStateChange: (actions) => setState({ actions }),
      onRendererStateChange: (renderer) => setState({ renderer }),
      onToolConfigurationStateChange: (toolConfig) => setState({ toolConfig }),
      onSettingsStateChange: (settings) => setState({ settings }),
      onSlidesStateChange: (slides) => setState({ slides }),
      onTextEditorStateChange: (textEditor) => setState({ textEditor }),
      onVisibilityStateChange: (visibility) => setState({ visibility }),
      onCursorStateChange: (cursor) => setState({ cursor }),
      onAbort: () => setState({ hasFailed: true }),
      hotkeysUndoRedo: true,
      hotkeysChangeSlides: true,
      hotkeysChangeTools: true,
    });
    addText(sdk);
    addObjects(sdk);
    await sdk.startNewFile('Whiteboard', ProjectOrientation.Landscape, ProjectRatio.Widescreen);
    this.#prepareTools();
    setState({ isReady: true });
    this.document.onChange(() => this.keeper.changed());
    this.host.onClose(() => this.keeper.close());
    await this.keeper.open();
  }

  resize({ width, height, pixelRatio }: ScreenSize): void {
    this.sdk.renderer.updateCanvasSize(width, height, pixelRatio);
  }

  /** Says that there will be no board. */
  fail(): void {
    boardStore.setState({ hasFailed: true });
  }

  /** What was written stays selected. */
  takeUp(tool: WhiteboardTool): void {
    const { editor } = this.sdk;
    editor.deactivateCurrentObject();
    editor.setTool(tool);
  }

  splitScreen(mode: DrawSplitMode): void {
    this.sdk.editor.setTool(WhiteboardTool.Pen);
    this.sdk.toolConfig.setDrawToolSplitMode(mode);
  }

  /** A new board; undo brings the old one back. */
  clear(): void {
    this.document.clear();
  }

  #prepareTools(): void {
    const { toolConfig, editor } = this.sdk;
    toolConfig.setIsZoomEnabled(true);
    toolConfig.setPenThickness(4);
    toolConfig.setPencilColorHex('#747474');
    toolConfig.setPencilThickness(4);
    toolConfig.setHighlighterColorHex('#fff14d');
    toolConfig.setHighlighterThickness(32);
    toolConfig.setEraserThickness(32);
    toolConfig.setShapeFillColorHex('#00000000');
    toolConfig.setShapeBorderWidth(4);
    toolConfig.setFloodFillColorHex('#f2b705');
    editor.setTool(WhiteboardTool.Pen);
  }
}

export const board = new Board(findHost());
