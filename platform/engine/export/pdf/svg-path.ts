/** The methods that draw a traced path. */
export type TracedPath = Pick<
  CanvasPath,
  'moveTo' | 'lineTo' | 'bezierCurveTo' | 'quadraticCurveTo' | 'ellipse' | 'closePath'
>;

/** Number of arguments of each command. */
const lengths: Readonly<Record<string, number>> = { M: 2, L: 2, H: 1, V: 1, C: 6, S: 4, Q: 4, T: 2, A: 7, Z: 0 };

/** Reads an SVG path. Everything after a mistake is ignored, as in a browser. */
export class SvgPathReader {
  readonly #text: string;
  #x = 0;
  #y = 0;
  #start: readonly [x: number, y: number] = [0, 0];
  /** The last control point, and the command that it belongs to: the next curve may continue smoothly. */
  #control: { x: number; y: number; of: string } | undefined;

  constructor(text: string) {
    this.#text = text;
  }

  trace(path: TracedPath): void {
    for (const [, letter = '', rest = ''] of this.#text.matchAll(/([achlmqstvz])([^achlmqstvz]*)/gi)) {
      const command = letter.toUpperCase();
      const length = lengths[command]!;
      const values = numbersIn(rest, command === 'A');
      const isRelative = letter !== command;
      for (let at = 0; at === 0 || at + length <= values.length; at += length) {
        if (values.length < at + length) return;
        // Further points of a move are lines.
        const name = command === 'M' && at > 0 ? 'L' : command;
        this.#perform(path, name, this.#absolute(name, values.slice(at, at + length), isRelative));
        if (length === 0) break;
      }
    }
  }

  #absolute(command: string, values: readonly number[], isRelative: boolean): number[] {
    if (!isRelative) return [...values];
    if (command === 'H') return [values[0]! + this.#x];
    if (command === 'V') return [values[0]! + this.#y];
    // Only the last two arguments of an arc are coordinates.
    const first = command === 'A' ? 5 : 0;
    return values.map((value, at) => (at < first ? value : value + ((at - first) % 2 === 0 ? this.#x : this.#y)));
  }

  #perform(path: TracedPath, command: string, values: readonly number[]): void {
    const [a = 0, b = 0, c = 0, d = 0] = values;
    const [fromX, fromY] = [this.#x, this.#y];
    let [x, y] = values.slice(-2) as [number, number];
    let control: readonly [x: number, y: number] | undefined;
    if (command === 'M') {
      path.moveTo(x, y);
      this.#start = [x, y];
    } else if (command === 'Z') {
      path.closePath();
      [x, y] = this.#start;
    } else if (command === 'C' || command === 'S') {
      const first = command === 'C' ? ([a, b] as const) : this.#mirrored('C');
      control = command === 'C' ? [c, d] : [a, b];
      path.bezierCurveTo(...first, ...control, x, y);
    } else if (command === 'Q' || command === 'T') {
      control = command === 'Q' ? [a, b] : this.#mirrored('Q');
      path.quadraticCurveTo(...control, x, y);
    } else if (command === 'A') traceArc(path, [fromX, fromY], values);
    else {
      if (command === 'H') [x, y] = [a, fromY];
      if (command === 'V') [x, y] = [fromX, a];
      path.lineTo(x, y);
    }
    [this.#x, this.#y] = [x, y];
    this.#control = control && { x: control[0], y: control[1], of: 'CS'.includes(command) ? 'C' : 'Q' };
  }

  #mirrored(of: string): readonly [x: number, y: number] {
    if (this.#control?.of !== of) return [this.#x, this.#y];
    return [2 * this.#x - this.#control.x, 2 * this.#y - this.#control.y];
  }
}

/** The flags of an arc need no separator before the next number. */
function numbersIn(text: string, isArc: boolean): number[] {
  const number = /[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/y;
  const values: number[] = [];
  for (let at = 0; at < text.length; ) {
    const isFlag = isArc && [3, 4].includes(values.length % 7) && /[01]/.test(text[at]!);
    number.lastIndex = at;
    const found = isFlag ? text[at]! : number.exec(text)?.[0];
    if (found) values.push(Number(found));
    at += found?.length ?? 1;
  }
  return values;
}

/** Draws an elliptical arc between two points. */
function traceArc(path: TracedPath, [fromX, fromY]: readonly [number, number], values: readonly number[]): void {
  const [givenX, givenY, degrees, isLarge, isClockwise, x, y] = values as unknown as [
    number,
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  if (fromX === x && fromY === y) return;
  if (givenX === 0 || givenY === 0) {
    path.lineTo(x, y);
    return;
  }
  const rotation = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)];
  // Half the distance, along the axes of the ellipse.
  const halfX = (cos * (fromX - x) + sin * (fromY - y)) / 2;
  const halfY = (-sin * (fromX - x) + cos * (fromY - y)) / 2;
  const reach = Math.hypot(halfX / givenX, halfY / givenY);
  // An ellipse that is too small grows until it reaches both points.
  const growth = Math.max(1, reach);
  const [radiusX, radiusY] = [Math.abs(givenX) * growth, Math.abs(givenY) * growth];
  const away = Math.sqrt(Math.max(0, (growth / reach) ** 2 - 1)) * (isLarge === isClockwise ? -1 : 1);
  const centerX = (away * radiusX * halfY) / radiusY;
  const centerY = (-away * radiusY * halfX) / radiusX;
  const angle = (side: 1 | -1) => Math.atan2((side * halfY - centerY) / radiusY, (side * halfX - centerX) / radiusX);
  path.ellipse(
    cos * centerX - sin * centerY + (fromX + x) / 2,
    sin * centerX + cos * centerY + (fromY + y) / 2,
    radiusX,
    radiusY,
    rotation,
    angle(1),
    angle(-1),
    isClockwise === 0,
  );
}
