import type { LiteDocument } from '@mathjax/src/js/adaptors/lite/Document.js';
import type { LiteElement, LiteNode } from '@mathjax/src/js/adaptors/lite/Element.js';
import type { LiteText } from '@mathjax/src/js/adaptors/lite/Text.js';
import { liteAdaptor } from '@mathjax/src/js/adaptors/liteAdaptor.js';
import type { MathDocument } from '@mathjax/src/js/core/MathDocument.js';
import type { MathItem } from '@mathjax/src/js/core/MathItem.js';
import type { MmlNode } from '@mathjax/src/js/core/MmlTree/MmlNode.js';
import type { SvgWrapper } from '@mathjax/src/js/output/svg/Wrapper.js';
import { SVG } from '@mathjax/src/js/output/svg.js';
import { type Box, unionBox } from '../boxes.ts';
import type { Transform } from '../records/index.ts';
import { identity, move, multiply, scale, transformBox } from '../transform.ts';
import type { Equation } from './equation.ts';
import { EquationFont } from './equation-font.ts';
import type { Letters, LineLayout, Outline, Typeset } from './layout.ts';
import { type Edge, toMathml } from './mathml.ts';
import { textWidth } from './text-width.ts';

type Wrapper = SvgWrapper<LiteElement, LiteText, LiteDocument>;

/** Units of MathJax per em. Its y axis points up. */
const unitsPerEm = 1000;

class Outlines extends SVG<LiteElement, LiteText, LiteDocument> {
  wrappers: ReadonlyMap<MmlNode, Wrapper> = new Map();

  constructor() {
    super({ fontCache: 'none', fontData: EquationFont });
    this.setAdaptor(liteAdaptor());
  }

  override processMath(wrapper: Wrapper, parent: LiteElement): void {
    wrapper.getOuterBBox();
    wrapper.toSVG([parent]);
    this.wrappers = new Map(this.nodeMap).set(wrapper.node, wrapper);
  }

  /** Measures letters that the font doesn't have, which are drawn in a system font. */
  override measureTextNode(text: LiteElement) {
    return { w: textWidth(textOf(text), isItalic(text)), h: 0.75, d: 0.2 };
  }
}

let outlines: Outlines | undefined;

/** Typesets an equation, and finds the position of everything in it. */
export function typeset(equation: Equation): Typeset {
  outlines ??= new Outlines();
  const { root, lines, empty } = toMathml(equation);
  const metrics = { em: 16, ex: 8, containerWidth: 1e6, scale: 1 };
  const math = { display: true, root, metrics, outputData: {} };
  const page = { document: outlines.adaptor.document };
  const container = outlines.typeset(
    math as unknown as MathItem<LiteElement, LiteText, LiteDocument>,
    page as unknown as MathDocument<LiteElement, LiteText, LiteDocument>,
  );
  const drawing = new Drawing();
  drawing.take(container, scale(1 / unitsPerEm, -1 / unitsPerEm), undefined);
  const boxOf = (node: MmlNode): Box => {
    const wrapper = outlines!.wrappers.get(node)!;
    const { w, h, d } = wrapper.getOuterBBox();
    const box = { left: 0, top: -d * unitsPerEm, right: w * unitsPerEm, bottom: h * unitsPerEm };
    return transformBox(drawing.transforms.get(wrapper.dom[0]!), box);
  };
  const edgeOf = ({ node, share }: Edge): number => {
    const { left, right } = boxOf(node);
    return left + share * (right - left);
  };
  const layouts = lines.map(({ start, node, atoms }): LineLayout => {
    const transform = drawing.transforms.get(outlines!.wrappers.get(node)!.dom[0]!) ?? identity;
    return {
      start,
      baseline: transform[5],
      size: transform[0] * unitsPerEm,
      box: boxOf(node),
      atoms: atoms.map(({ left, right }) => {
        const { top, bottom } = unionBox(boxOf(left.node), boxOf(right.node));
        return { left: edgeOf(left), top, right: edgeOf(right), bottom };
      }),
    };
  });
  return {
    box: boxOf(root),
    outlines: drawing.outlines,
    letters: drawing.letters,
    empty: empty.map(boxOf),
    lines: layouts,
    arriving: (outlines.font as EquationFont).takeArriving(),
  };
}

/** Extracts the shapes from the output of MathJax. */
class Drawing {
  readonly letters: Letters[] = [];
  /** Transform of each element. */
  readonly transforms = new Map<LiteElement, Transform>();
  readonly #paths = new Map<string | undefined, string[]>();

  get outlines(): Outline[] {
    return [...this.#paths].map(([color, paths]) => ({ color, path: paths.join('') }));
  }

  take(element: LiteElement, around: Transform, outerColor: string | undefined): void {
    const { kind, attributes } = element;
    const transform = multiply(around, readTransform(attributes.transform));
    const color = attributes.fill === undefined || attributes.fill === 'currentColor' ? outerColor : attributes.fill;
    this.transforms.set(element, transform);
    if (kind === 'path') this.#add(attributes.d, transform, color);
    else if (kind === 'rect') this.#add(rectangle(attributes), transform, color);
    else if (kind === 'text') {
      const upright = multiply(transform, scale(unitsPerEm, unitsPerEm));
      this.letters.push({ text: textOf(element), isItalic: isItalic(element), transform: upright });
    } else if (kind === 'svg') this.#addExtension(element, transform, color);
    else for (const child of element.children) if (isElement(child)) this.take(child, transform, color);
  }

  #add(path: string, transform: Transform, color: string | undefined): void {
    const paths = this.#paths.get(color) ?? [];
    paths.push(placed(path, transform));
    this.#paths.set(color, paths);
  }

  /**
   * Adds the middle part of a tall bracket or a wide brace, which is stretched and clipped to fit between the other
   * parts.
   */
  #addExtension({ attributes, children }: LiteElement, around: Transform, color: string | undefined): void {
    const piece = children[0] as LiteElement;
    const path: string = piece.attributes.d;
    const { left, top, right, bottom } = extentOf(path);
    const [x, y, width, height] = ['x', 'y', 'width', 'height'].map((name) => Number(attributes[name])) as Four;
    const [viewX, viewY] = attributes.viewBox.split(' ').map(Number) as Four;
    const isHigh = readTransform(piece.attributes.transform)[0] === 1;
    const by = isHigh ? height / (bottom - top) : width / (right - left);
    const stretched = isHigh
      ? multiply(move(x - viewX, y - top * by), scale(1, by))
      : multiply(move(x - left * by, y - viewY), scale(by, 1));
    this.#add(path, multiply(around, stretched), color);
  }
}

type Four = [number, number, number, number];

function isElement(node: LiteNode): node is LiteElement {
  return 'children' in node;
}

function textOf({ children }: LiteElement): string {
  return children.map((child) => (isElement(child) ? textOf(child) : (child as LiteText).value)).join('');
}

function isItalic({ attributes }: LiteElement): boolean {
  return attributes['font-style'] === 'italic';
}

function readTransform(text = ''): Transform {
  let transform = identity;
  for (const [, name, values] of text.matchAll(/(translate|scale)\(([^)]*)\)/g)) {
    const [x = 0, y] = values!.split(/[ ,]+/).map(Number);
    transform = multiply(transform, name === 'scale' ? scale(x, y ?? x) : move(x, y ?? 0));
  }
  return transform;
}

function rectangle({ x = 0, y = 0, width, height }: LiteElement['attributes']): string {
  const [left, bottom] = [Number(x), Number(y)];
  const [right, top] = [left + Number(width), bottom + Number(height)];
  return `M${left} ${bottom}H${right}V${top}H${left}Z`;
}

/** The commands of a path with their numbers. MathJax writes only absolute ones. */
function* commandsOf(path: string): Generator<[command: string, numbers: number[]]> {
  for (const [, command, values] of path.matchAll(/([A-Z])([^A-Z]*)/g)) {
    yield [command!, (values!.match(/-?[\d.]+/g) ?? []).map(Number)];
  }
}

/** Whether a number of a path is an x coordinate. */
function isAcross(command: string, at: number): boolean {
  return command === 'H' || (command !== 'V' && at % 2 === 0);
}

/** Scales and moves a path. Supports no rotation. */
function placed(path: string, [byX, , , byY, x, y]: Transform): string {
  const fine = (value: number) => Math.round(value * 1e5) / 1e5;
  return [...commandsOf(path)]
    .map(([command, numbers]) => {
      const places = numbers.map((value, at) => fine(isAcross(command, at) ? byX * value + x : byY * value + y));
      return command + places.join(' ');
    })
    .join('');
}

function extentOf(path: string): Box {
  const box = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const [command, numbers] of commandsOf(path)) {
    numbers.forEach((value, at) => {
      if (isAcross(command, at)) {
        box.left = Math.min(box.left, value);
        box.right = Math.max(box.right, value);
      } else {
        box.top = Math.min(box.top, value);
        box.bottom = Math.max(box.bottom, value);
      }
    });
  }
  return box;
}
