import type { Size } from '#common';
import type { TextRecord } from '../records/index.ts';
import { drawLines } from '../text/draw.ts';
import { fonts } from '../text/fonts.ts';
import { layOut, type TextLayout } from '../text/layout.ts';
import { type RichText, toPlainText } from '../text/rich-text.ts';
import { writeRtf } from '../text/rtf-writer.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import type { Kind } from './kind.ts';

export const notePaper = '#ffe57a';

/** Distance between the text and the edges. */
export function paddingOf({ isStickyNote }: Pick<TextRecord, 'isStickyNote'>): number {
  return isStickyNote ? 24 : 10;
}

export function layoutOf(record: Pick<TextRecord, 'text' | 'width' | 'isStickyNote'>): TextLayout {
  return layOut(record.text, Math.max(1, record.width - 2 * paddingOf(record)));
}

/** A text block is as high as its lines. A sticky note only grows when it is full. */
export function heightOf(record: Pick<TextRecord, 'text' | 'width' | 'height' | 'isStickyNote'>): number {
  const needed = Math.ceil(layoutOf(record).height + 2 * paddingOf(record));
  return record.isStickyNote ? Math.max(record.height, needed) : needed;
}

const complete = new WeakSet<RichText>();

/** Loads the fonts of a text. `arrived` is called once, when the next one has loaded. */
export function needFonts(text: RichText, arrived: () => void): void {
  if (complete.has(text)) return;
  const runs = text.paragraphs.flatMap((paragraph) => paragraph.runs);
  const missing = runs.filter((run) => !fonts.need(run.look.font, run.text, arrived));
  if (missing.length === 0) complete.add(text);
}

/** Resolves once all available fonts of a text have loaded. */
export async function fontsSettled({ paragraphs }: RichText): Promise<void> {
  const runs = paragraphs.flatMap((paragraph) => paragraph.runs);
  await Promise.all(runs.map((run) => fonts.settled(run.look.font, run.text)));
}

/** A text block or a sticky note. */
export const text: Kind<TextRecord> = {
  kind: 'text',
  type: WhiteboardObjectType.Text,
  minSize: 60,

  /** A text that was saved before its fonts had loaded may need more height than it says. */
  boundsOf: (record) => ({ left: 0, top: 0, right: record.width, bottom: Math.max(record.height, heightOf(record)) }),

  draw(context, record, { again }) {
    const { backgroundColor, hasBorder } = record;
    const { right: width, bottom: height } = text.boundsOf(record);
    if (backgroundColor) {
      context.fillStyle = backgroundColor;
      context.fillRect(0, 0, width, height);
      // Only the paper throws a shadow, not the text on it.
      context.shadowColor = 'transparent';
    }
    if (hasBorder) drawBorder(context, { width, height });
    needFonts(record.text, again);
    const padding = paddingOf(record);
    context.translate(padding, padding);
    drawLines(context, layoutOf(record));
    context.translate(-padding, -padding);
  },

  ready: (record) => fontsSettled(record.text),

  resize(record, scaleX, scaleY) {
    const resized = { ...record, width: record.width * scaleX, height: record.height * scaleY };
    return { width: resized.width, height: heightOf(resized) };
  },

  plainText: (record) => toPlainText(record.text),
  richText: (record) => writeRtf(record.text),
};

function drawBorder(context: CanvasRenderingContext2D, { width, height }: Size): void {
  context.strokeStyle = '#000000';
  context.lineWidth = 2;
  context.strokeRect(1, 1, width - 2, height - 2);
}
