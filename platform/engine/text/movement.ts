import { KeyModifiers } from '../vocabulary.ts';
import { nextWord, previousWord } from './boundaries.ts';
import { isRightToLeft } from './direction.ts';
import { lineEnds, offsetAcross, offsetBeside, type TextLayout } from './layout.ts';
import { lengthOfParagraph, paragraphAt, type RichText, toPlainText } from './rich-text.ts';

const caretKeys = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End'] as const;
export type CaretKey = (typeof caretKeys)[number];

export function isCaretKey(key: string): key is CaretKey {
  return (caretKeys as readonly string[]).includes(key);
}

interface Start {
  text: RichText;
  layout: TextLayout;
  caret: number;
  /** Horizontal position that the caret keeps when it moves up or down. */
  column: number;
}

/** Where a key moves the caret. Ctrl and Alt move by words and paragraphs, Command to the ends. */
export function destinationOf(key: CaretKey, modifiers: KeyModifiers, { text, layout, caret, column }: Start): number {
  const toEnd = (modifiers & KeyModifiers.Command) !== 0;
  const isFurther = (modifiers & (KeyModifiers.Control | KeyModifiers.Alternate)) !== 0;
  const { paragraph, start } = paragraphAt(text, caret);
  const plain = toPlainText(text);
  if (key === 'Home') return toEnd || isFurther ? 0 : lineEnds(layout, caret).first;
  if (key === 'End') return toEnd || isFurther ? plain.length : lineEnds(layout, caret).last;
  if (key === 'ArrowUp') {
    if (toEnd) return 0;
    if (isFurther) return caret > start ? start : Math.max(0, plain.lastIndexOf('\n', caret - 2) + 1);
    return offsetAcross(layout, caret, -1, column) ?? 0;
  }
  if (key === 'ArrowDown') {
    const end = start + lengthOfParagraph(paragraph);
    if (toEnd) return plain.length;
    if (isFurther) return caret < end ? end : endOfNext(plain, caret);
    return offsetAcross(layout, caret, 1, column) ?? plain.length;
  }
  const isAhead = leadsOn(key, text, caret);
  if (toEnd) return isAhead ? lineEnds(layout, caret).last : lineEnds(layout, caret).first;
  if (isFurther) return isAhead ? nextWord(plain, caret) : previousWord(plain, caret);
  return offsetBeside(layout, caret, key === 'ArrowLeft' ? 'left' : 'right') ?? caret;
}

/** Whether a left or right arrow key moves forwards in the text. In Arabic the left one does. */
export function leadsOn(key: 'ArrowLeft' | 'ArrowRight', text: RichText, caret: number): boolean {
  const { paragraph } = paragraphAt(text, caret);
  return isRightToLeft(paragraph) === (key === 'ArrowLeft');
}

function endOfNext(text: string, caret: number): number {
  const end = text.indexOf('\n', caret + 1);
  return end < 0 ? text.length : end;
}
