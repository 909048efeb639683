import { type CSSProperties, Fragment, type HTMLAttributes } from 'react';

interface ToolLabelProps extends HTMLAttributes<HTMLSpanElement> {
  name: string;
}

/** A tool's name, on two lines where it must be. The stylesheet writes one in smaller letters whose widest word needs it. */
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
 * What stays on one line, with the space behind it. Japanese names have no spaces: the dictionary knows where the first of
 * their words ends, and often takes the others apart.
 */
export function wordsOf(name: string): string[] {
  if (!japanese.test(name)) return name.split(/(?<= )/);
  const [first] = new Intl.Segmenter('ja', { granularity: 'word' }).segment(name);
  const end = first?.segment.length ?? 0;
  return end > 2 && name.length - end > 2 ? [name.slice(0, end), name.slice(end)] : [name];
}

/** In font sizes. Browsers break Thai within what looks like one word. */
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
