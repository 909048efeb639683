import type { Point } from '#common';
import { lengthOf, toPlainText } from '../text/rich-text.ts';
import { readRtf } from '../text/rtf-reader.ts';
import { writeRtf } from '../text/rtf-writer.ts';
import type { TextEditor } from '../text/text-editor.ts';
import type { TextSession } from '../text/text-session.ts';
import { EditorMode, EngineGestureState, type TextHitKind, WhiteboardTool } from '../vocabulary.ts';
import { type Enumeration, enumeration } from './handle.ts';
import type { EngineRect } from './renderer.ts';
import type { Text } from './text.ts';
import type { EngineGestureEvent, EngineTapEvent, KeyboardShortcut, TextSelection } from './tool-input.ts';
import { EngineTool } from './tools.ts';

/** Edits the text in focus. Without one its calls do nothing. */
export class TextTool extends EngineTool {
  override didTurnOnOrResume(): void {
    this.#texts?.setFocus(this);
  }

  override willTurnOffOrSuspend(): void {
    this.#texts?.setFocus(undefined);
  }

  /** For scripts to override: they show the input for the text, and remove it. */
  setFocused(_isFocused: boolean): void {}

  didFocus(): void {}

  didUnfocus(): void {}

  hitTest(location: Point): Enumeration<TextHitKind> | undefined {
    const kind = this.#session?.hitTest(location);
    return kind === undefined ? undefined : enumeration(kind);
  }

  keyboardEvent({ keys, modifiers }: KeyboardShortcut): void {
    if (keys === 'Escape') this.#finish();
    else this.#editor?.press(keys, modifiers.value);
  }

  isShortcutSupported({ keys, modifiers }: KeyboardShortcut): boolean {
    return this.#editor?.isShortcut(keys, modifiers.value) ?? false;
  }

  tapAction({ location, isPrimary }: EngineTapEvent, isTouch: boolean, count: number, isExtending: boolean): void {
    const session = this.#session;
    if (!session || !isPrimary) return;
    const place = session.placeAt(location);
    if (count === 1) session.editor.point(place, isExtending);
    else if (count === 2) session.editor.selectWordAt(place);
    else session.editor.selectParagraphAt(place);
    session.showHandles(isTouch);
  }

  dragAction({ state, location, translation }: EngineGestureEvent, isTouch: boolean, isExtending: boolean): void {
    const session = this.#session;
    if (!session || state.value === EngineGestureState.Cancelled) return;
    if (state.value === EngineGestureState.Began) {
      const from = { x: location.x - translation.x, y: location.y - translation.y };
      session.editor.point(session.placeAt(from), isExtending);
      session.showHandles(isTouch);
    }
    session.editor.point(session.placeAt(location), true);
  }

  dragSelectionHandleAction({ state, location }: EngineGestureEvent, isEnd: boolean): void {
    const session = this.#session;
    if (!session || state.value === EngineGestureState.Cancelled) return;
    if (state.value === EngineGestureState.Began) session.takeHandle(location, isEnd);
    else session.dragHandle(location);
  }

  pressAction({ state, location }: EngineGestureEvent, isTouch: boolean): void {
    const session = this.#session;
    if (!session || state.value !== EngineGestureState.Began) return;
    session.editor.selectWordAt(session.placeAt(location));
    session.showHandles(isTouch);
  }

  /** Position of the caret on the canvas, for what the system shows beside it. */
  caretRect(): EngineRect | undefined {
    const box = this.#session?.caretBox;
    if (!box) return undefined;
    const { left, top, right, bottom } = box;
    return { origin: { x: left, y: top }, size: { width: right - left, height: bottom - top } };
  }

  plainText(): string {
    return this.#session ? toPlainText(this.#session.text) : '';
  }

  richText(): string | undefined {
    return this.#session && writeRtf(this.#session.text);
  }

  selectedRange(): TextSelection {
    const { from, to } = this.#editor?.range ?? { from: 0, to: 0 };
    return { loc: from, len: to - from };
  }

  setSelectedRange({ loc, len }: TextSelection): void {
    this.#editor?.select(loc, loc + len);
  }

  selectedPlainText(): string {
    const selected = this.#editor?.selected;
    return selected ? toPlainText(selected) : '';
  }

  selectedRichText(): string {
    const selected = this.#editor?.selected;
    return selected ? writeRtf(selected) : '';
  }

  /** Returns false if the text isn't rich text, or doesn't fit in. */
  insertRichText(rtf: string): boolean {
    const text = readRtf(rtf);
    return text !== undefined && (this.#editor?.insert(text) ?? false);
  }

  insertPlainText(text: string): void {
    this.#editor?.type(text);
  }

  selectAll(): void {
    const editor = this.#editor;
    editor?.select(0, lengthOf(editor.text));
  }

  deleteSelectedText(): void {
    this.#editor?.deleteSelected();
  }

  /** Ends editing, and leaves the text selected as a whole. */
  #finish(): void {
    if (this.project.mode !== EditorMode.Select) this.project.switchTool(WhiteboardTool.Hand);
    this.project.selection.activate(undefined);
  }

  get #texts(): Text | undefined {
    return this.project.texts;
  }

  get #session(): TextSession | undefined {
    return this.#texts?.session;
  }

  get #editor(): TextEditor | undefined {
    return this.#session?.editor;
  }
}
