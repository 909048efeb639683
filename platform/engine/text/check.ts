import { isRecord } from '#common';
import { TextAlignment } from '../vocabulary.ts';
import {
  defaultTextLook,
  isSameLook,
  lengthOf,
  maxTextLength,
  type Paragraph,
  type RichText,
  type Run,
  type TextLook,
} from './rich-text.ts';

/** Whether a record from outside is formatted text as this engine writes it. */
export function isRichText(value: unknown): value is RichText {
  return isRecord(value) && isFilled(value.paragraphs, isParagraph) && lengthOf(value as never) <= maxTextLength;
}

function isParagraph(value: unknown): value is Paragraph {
  if (!isRecord(value) || !isFilled(value.runs, isRun)) return false;
  const { alignment, prefersRightToLeft = false, runs } = value as Record<string, unknown> & { runs: readonly Run[] };
  const isNormal = runs.length === 1 || runs.every(({ text, look }, index) => text && !isRepeated(runs, look, index));
  const isAligned = alignment === undefined || Object.values<unknown>(TextAlignment).includes(alignment);
  return isNormal && isAligned && typeof prefersRightToLeft === 'boolean';
}

function isRepeated(runs: readonly Run[], look: TextLook, index: number): boolean {
  return index > 0 && isSameLook(runs[index - 1]!.look, look);
}

function isRun(value: unknown): value is Run {
  return isRecord(value) && typeof value.text === 'string' && !/[\n\r]/.test(value.text) && isLook(value.look);
}

function isLook(value: unknown): value is TextLook {
  if (!isRecord(value)) return false;
  const { font, size, color, ...styles } = value;
  const { font: _font, size: _size, color: _color, ...expected } = defaultTextLook;
  return (
    typeof font === 'string' &&
    font.length <= 100 &&
    Number.isInteger(size) &&
    (size as number) >= 1 &&
    (size as number) <= 1_000 &&
    typeof color === 'string' &&
    /^#([\da-f]{6}|[\da-f]{8})$/i.test(color) &&
    Object.keys(expected).every((name) => typeof styles[name] === 'boolean')
  );
}

function isFilled<Item>(value: unknown, isItem: (item: unknown) => item is Item): value is readonly Item[] {
  return Array.isArray(value) && value.length > 0 && value.every(isItem);
}
