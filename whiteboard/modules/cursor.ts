import {
  EditorNotification,
  type EngineNotification,
  NotificationDomain,
  RendererNotification,
  WhiteboardTool,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { whiteboardTools } from '../whiteboard-tools.ts';
import { DomainModule } from './domain-module.ts';

/** The standard cursors by their CSS names, then the whiteboard's own, which the canvas's style sheet draws. */
const cursorTypes = [
  'default',
  'none',
  'context-menu',
  'progress',
  'pointer',
  'grab',
  'grabbing',
  'crosshair',
  'move',
  'text',
  'wait',
  'help',
  'not-allowed',
  'copy',
  'alias',
  'e-resize',
  'n-resize',
  'w-resize',
  's-resize',
  'ew-resize',
  'ns-resize',
  'ne-resize',
  'nw-resize',
  'se-resize',
  'sw-resize',
  'nwse-resize',
  'nesw-resize',
  'col-resize',
  'row-resize',
  'zoom-in',
  'zoom-out',
  'pen',
  'pencil',
  'highlighter',
  'eraser',
  'fill',
  'default-plus',
] as const;
export type CursorType = (typeof cursorTypes)[number];

export interface CursorState {
  suggestedCursor: CursorType;
}
export const defaultCursorState: Readonly<CursorState> = Object.freeze({ suggestedCursor: 'default' });

/** Tools and gestures that can ask for a cursor while they are active. The first in this order wins. */
const askers = ['camera', 'pointer', 'resize', 'rotate', 'select', 'text'] as const;
type Asker = (typeof askers)[number];

/** Which cursor the host should show over the board. */
export class CursorModule extends DomainModule<ProjectContext, CursorState> {
  protected readonly defaults = defaultCursorState;
  protected readonly refreshes = {};
  readonly #asked = new Map<Asker, CursorType>();

  get suggestedCursor(): CursorType {
    return this.store?.getState().suggestedCursor ?? 'default';
  }

  override get internal() {
    const setter = (asker: Asker) => (cursor?: CursorType) => this.#ask(asker, cursor);
    return {
      ...super.internal,
      resetSuggestedCursor: () => this.#suggest(this.#choose()),
      resetCursorForCurrentTool: () => this.#resetForTool(),
      setCameraCursor: setter('camera'),
      setPointerCursor: setter('pointer'),
      setResizeCursor: setter('resize'),
      setSelectCursor: setter('select'),
      setRotateCursor: setter('rotate'),
      setTextCursor: setter('text'),
    };
  }

  protected snapshot(): CursorState {
    return { ...defaultCursorState };
  }

  protected override notify({ domain, type }: EngineNotification): void {
    if (domain.value === NotificationDomain.Editor && type === EditorNotification.DidChangeTool) {
      this.#resetForTool();
    } else if (
      (domain.value === NotificationDomain.Editor && type === EditorNotification.DidChangeIsSplitScreenDrawActive) ||
      (domain.value === NotificationDomain.Renderer && type === RendererNotification.DidChangeIsPreviewingBackground)
    ) {
      this.#suggest(this.#choose());
    }
  }

  #ask(asker: Asker, cursor: CursorType | undefined): void {
    if (this.#asked.get(asker) === cursor) return;
    if (cursor) this.#asked.set(asker, cursor);
    else this.#asked.delete(asker);
    this.#suggest(this.#choose());
  }

  #resetForTool(): void {
    this.#asked.clear();
    this.#suggest(this.#toolCursor);
  }

  #choose(): CursorType {
    if (this.context?.renderer.isPreviewingBackground) return 'default';
    if (this.context?.editor.isSplitScreenDrawActive) return 'pen';
    const asker = askers.find((each) => this.#asked.has(each));
    return (asker && this.#asked.get(asker)) ?? this.#toolCursor;
  }

  get #toolCursor(): CursorType {
    return whiteboardTools[this.context?.editor.tool.value ?? WhiteboardTool.None].cursor;
  }

  #suggest(suggestedCursor: CursorType): void {
    this.store?.setState({ suggestedCursor });
  }
}
