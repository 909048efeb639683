import type { Point } from '#common';
import { KeyModifiers, type TextAlignment } from '../vocabulary.ts';
import { endOfCharacter, nextWord, previousWord, startOfDeleted, wordAt } from './boundaries.ts';
import { caretAt, offsetAt, type TextLayout } from './layout.ts';
import { type CaretKey, destinationOf, isCaretKey, leadsOn } from './movement.ts';
import {
  lengthOf,
  lengthOfParagraph,
  lookOfCharacter,
  maxTextLength,
  type Paragraph,
  paragraphAt,
  type RichText,
  type Run,
  replace,
  slice,
  type TextLook,
  toPlainText,
  toRichText,
  withAlignment,
  withLook,
} from './rich-text.ts';
import { diffText } from './text-diff.ts';

/** The text that is being edited, wherever it is stored. Other users may change it at any time. */
export interface EditedText {
  readonly text: RichText;
  readonly layout: TextLayout;
  write(text: RichText): void;
  /** Called when the selection or the style of the next letter has changed. */
  changed(): void;
}

export interface TextRange {
  readonly from: number;
  readonly to: number;
}

type Style = 'isBold' | 'isItalics' | 'isUnderline';

/** Actions of letter keys with Ctrl or Command. */
const commands: ReadonlyMap<string, 'selectAll' | Style> = new Map([
  ['a', 'selectAll'],
  ['b', 'isBold'],
  ['i', 'isItalics'],
  ['u', 'isUnderline'],
]);

/** Edits a text and its selection by keys and pointer. */
export class TextEditor {
  readonly #edited: EditedText;
  #anchor: number;
  #caret: number;
  /** Style chosen for the next typed letter. */
  #chosen: Partial<TextLook> = {};
  /** Horizontal position that the caret keeps when it moves up and down. */
  #column: number | undefined;

  /** The caret starts at the end. */
  constructor(edited: EditedText) {
    this.#edited = edited;
    this.#anchor = this.#caret = lengthOf(edited.text);
  }

  get text(): RichText {
    return this.#edited.text;
  }

  /** The moving end of the selection. */
  get caret(): number {
    return Math.min(this.#caret, lengthOf(this.text));
  }

  /** The fixed end of the selection. */
  get anchor(): number {
    return Math.min(this.#anchor, lengthOf(this.text));
  }

  get range(): TextRange {
    return { from: Math.min(this.anchor, this.caret), to: Math.max(this.anchor, this.caret) };
  }

  get selected(): RichText | undefined {
    const { from, to } = this.range;
    return from === to ? undefined : slice(this.text, from, to);
  }

  /** Style of the selection or, if nothing is selected, of the next letter. */
  get look(): TextLook {
    return this.#selectedRuns[0]?.look ?? { ...lookOfCharacter(this.text, this.caret), ...this.#chosen };
  }

  /** The paragraph in which the selection begins. */
  get paragraph(): Paragraph {
    return paragraphAt(this.text, this.range.from).paragraph;
  }

  /**
   * Called when the text was changed elsewhere: keeps the selection at the same letters. `isOwn`: the user has undone or
   * redone something, and goes on behind that.
   */
  keepPlace(before: RichText, isOwn = false): void {
    const diff = diffText(toPlainText(before), toPlainText(this.text));
    if (!diff) return;
    const { insertIndex, deleteCount, insertText } = diff;
    const moved = (offset: number) => {
      if (isOwn) return insertIndex + insertText.length;
      if (offset <= insertIndex) return offset;
      return Math.max(insertIndex, offset - deleteCount) + insertText.length;
    };
    this.#anchor = moved(this.#anchor);
    this.#caret = moved(this.#caret);
  }

  select(anchor: number, caret: number): void {
    const length = lengthOf(this.text);
    const within = (offset: number) => Math.min(Math.max(0, offset), length);
    if (within(anchor) !== this.#anchor || within(caret) !== this.#caret) this.#chosen = {};
    this.#anchor = within(anchor);
    this.#caret = within(caret);
    this.#column = undefined;
    this.#edited.changed();
  }

  /** Moves the caret to a point of the layout, or extends the selection to it. */
  point(place: Point, isExtending: boolean): void {
    const offset = offsetAt(this.#edited.layout, place);
    this.select(isExtending ? this.anchor : offset, offset);
  }

  selectWordAt(place: Point): void {
    const { from, to } = wordAt(toPlainText(this.text), offsetAt(this.#edited.layout, place));
    this.select(from, to);
  }

  selectParagraphAt(place: Point): void {
    const { paragraph, start } = paragraphAt(this.text, offsetAt(this.#edited.layout, place));
    this.select(start, start + lengthOfParagraph(paragraph));
  }

  /** Replaces the selection by typed text in the same style. Text beyond the maximum length is cut off. */
  type(letters: string): void {
    const { from, to } = this.range;
    const { look } = this;
    const { runs: _runs, ...format } = this.paragraph;
    const room = maxTextLength - lengthOf(this.text) + to - from;
    const { paragraphs } = toRichText(letters.slice(0, Math.max(0, room)), look);
    this.#replace(from, to, { paragraphs: paragraphs.map((paragraph) => ({ ...format, ...paragraph })) });
  }

  /** Replaces the selection by formatted text. Returns false if the text would become too long. */
  insert(text: RichText): boolean {
    const { from, to } = this.range;
    if (lengthOf(this.text) - (to - from) + lengthOf(text) > maxTextLength) return false;
    this.#replace(from, to, text);
    return true;
  }

  deleteSelected(): void {
    const { from, to } = this.range;
    if (from !== to) this.#delete(from, to);
  }

  setLook(look: Partial<TextLook>): void {
    const { text } = this;
    const { from, to } = this.range;
    if (from !== to || lengthOf(text) === 0) this.#edited.write(withLook(text, from, to, look));
    else this.#chosen = { ...this.#chosen, ...look };
    this.#edited.changed();
  }

  align(alignment: TextAlignment): void {
    const { from, to } = this.range;
    this.#edited.write(withAlignment(this.text, from, to, alignment));
    this.#edited.changed();
  }

  /** Whether a key has a function here while Ctrl, Alt or Command is held. */
  isShortcut(key: string, modifiers: KeyModifiers): boolean {
    return isCaretKey(key) || isDeletion(key) || (isCommand(modifiers) && commands.has(key.toLowerCase()));
  }

  press(key: string, modifiers: KeyModifiers): void {
    const command = isCommand(modifiers) ? commands.get(key.toLowerCase()) : undefined;
    if (isCaretKey(key)) this.#move(key, modifiers);
    else if (isDeletion(key)) this.#deleteBeside(key, (modifiers & ~KeyModifiers.Shift) !== 0);
    else if (key === 'Enter') this.type('\n');
    else if (command === 'selectAll') this.select(0, lengthOf(this.text));
    else if (command) this.setLook({ [command]: !this.#isAll(command) });
    else if (modifiers === KeyModifiers.None && [...key].length === 1) this.type(key);
  }

  get #selectedRuns(): readonly Run[] {
    return this.selected ? runsOf(this.selected) : [];
  }

  #isAll(style: Style): boolean {
    const runs = this.#selectedRuns;
    return runs.length > 0 ? runs.every(({ look }) => look[style]) : this.look[style];
  }

  #replace(from: number, to: number, text: RichText): void {
    this.#edited.write(replace(this.text, from, to, text));
    const end = from + lengthOf(text);
    this.select(end, end);
  }

  /** Deletes a range. What is typed next gets the same style. */
  #delete(from: number, to: number): void {
    const [deleted] = runsOf(slice(this.text, from, to));
    this.#replace(from, to, toRichText('', deleted?.look ?? lookOfCharacter(this.text, from)));
    if (deleted) this.#chosen = deleted.look;
  }

  #deleteBeside(key: 'Backspace' | 'Delete', isByWord: boolean): void {
    const { caret } = this;
    const text = toPlainText(this.text);
    if (this.selected) this.deleteSelected();
    else if (key === 'Delete') this.#delete(caret, isByWord ? nextWord(text, caret) : endOfCharacter(text, caret));
    else if (caret > 0) this.#delete(isByWord ? previousWord(text, caret) : startOfDeleted(text, caret), caret);
  }

  #move(key: CaretKey, modifiers: KeyModifiers): void {
    const { anchor, caret, range, text } = this;
    const { layout } = this.#edited;
    const isToSide = key === 'ArrowLeft' || key === 'ArrowRight';
    // A plain arrow key only moves to that end of the selection.
    if (isToSide && modifiers === KeyModifiers.None && anchor !== caret) {
      const end = leadsOn(key, text, caret) ? range.to : range.from;
      this.select(end, end);
      return;
    }
    const column = this.#column ?? caretAt(layout, caret).left;
    const target = destinationOf(key, modifiers, { text, layout, caret, column });
    this.select((modifiers & KeyModifiers.Shift) !== 0 ? anchor : target, target);
    if (key === 'ArrowUp' || key === 'ArrowDown') this.#column = column;
  }
}

/** The runs that aren't empty. */
function runsOf({ paragraphs }: RichText): Run[] {
  return paragraphs.flatMap(({ runs }) => runs).filter(({ text }) => text);
}

function isDeletion(key: string): key is 'Backspace' | 'Delete' {
  return key === 'Backspace' || key === 'Delete';
}

function isCommand(modifiers: KeyModifiers): boolean {
  return (modifiers & (KeyModifiers.Control | KeyModifiers.Command)) !== 0;
}
