import { type CSSProperties, Fragment, type HTMLAttributes } from 'react';

interface ToolLabelProps extends HTMLAttributes<HTMLSpanElement> {
  name: string;
}

/** A tool's name, on up to two lines. The stylesheet uses a smaller font if the widest word needs it. */
export function ToolLabel({ name, ...attributes }: ToolLabelProps) {
  const words = wordsOf(name);
  const widest = Math.max(...words.map(widthOf));
  return (
    <span
      {...attributes}
      className="large-regular-text ToolLabel"
      style={widest > 0 ? ({ '--widest-word': widest.toFixed(2) } as CSSProperties) : undefined}
    >
      {words.map((word, index) => (
        <Fragment key={word}>
          {index > 0 && <wbr />}
          {word}
        </Fragment>
      ))}
    </span>
  );
}

const japanese = /^[\u3040-\u30ff\u4e00-\u9fff]+$/;
const thai = /[\u0e00-\u0e7f]/;

/**
 * Splits a name into parts that stay on one line, each with the space after it. Japanese names have no spaces, so the
 * browser's dictionary finds the end of the first word. Later words aren't split, because it often divides them
 * wrongly.
 */
export function wordsOf(name: string): string[] {
  if (!japanese.test(name)) return name.split(/(?<= )/);
  const [first] = new Intl.Segmenter('ja', { granularity: 'word' }).segment(name);
  const end = first?.segment.length ?? 0;
  return end > 2 && name.length - end > 2 ? [name.slice(0, end), name.slice(end)] : [name];
}

/**
 * Returns a word's width, in units of the font size. Zero for Thai, where browsers break lines within what looks like
 * one word.
 */
function widthOf(word: string): number {
  const context = thai.test(word) ? undefined : canvas()?.getContext('2d');
  if (!context) return 0;
  context.font = "100px 'Noto Sans', 'Noto Sans JP', sans-serif";
  return context.measureText(word.trimEnd()).width / 100;
}

let measuring: HTMLCanvasElement | undefined;

function canvas(): HTMLCanvasElement {
  measuring ??= document.createElement('canvas');
  return measuring;
}
