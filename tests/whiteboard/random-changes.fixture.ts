import { type AnyObjectRecord, BackgroundPattern, type Change, ShapeType, WhiteboardTool } from '#platform/engine';
import type { Board } from './board.fixture.ts';

type Spot = readonly [x: number, y: number];
type ChangeName = 'draw' | 'put' | 'place' | 'remove' | 'drag' | 'undo' | 'paper' | 'zoom' | 'pan' | 'slide';

/** How often each change is made, relative to the others. */
const weights: Readonly<Record<ChangeName, number>> = {
  draw: 11,
  put: 6,
  place: 2,
  remove: 2,
  drag: 4,
  undo: 4,
  paper: 1,
  zoom: 1,
  pan: 3,
  slide: 1,
};
const names = Object.keys(weights) as ChangeName[];
const weighted = names.flatMap((name) => Array<ChangeName>(weights[name]).fill(name));

const colors = ['#000000', '#eb5f61', '#f9ff08', '#01d1ff', '#ffffff', '#66a500'];
const papers = ['#ffffff', '#fdf6e3', '#1f4d3a', '#000000'];
const fonts = ['NotoSans', 'Lato', 'OpenDyslexic', 'Tangerine', 'Marvel', 'GreatVibes', 'Exo'];
const words = ['The water cycle has no beginning', 'jolly fjord', 'น้ำในแม่น้ำ', 'مرحبا', '水の循環'];
const plain = {
  isItalics: false,
  isUnderline: false,
  isStrikethrough: false,
  isSuperscript: false,
  isSubscript: false,
};
const { Pen, Pencil, Highlighter, LocalEraser, CutOut } = WhiteboardTool;

/** Changes a board at random, as its user might. A seed always gives the same changes. */
export class RandomChanges {
  readonly #board: Board;
  #seed: number;
  /** All changes so far, for the message of a failed test. */
  readonly made: ChangeName[] = [];

  constructor(board: Board, seed: number) {
    this.#board = board;
    this.#seed = Math.imul(seed, 2_654_435_761) >>> 0;
  }

  async make(count: number): Promise<void> {
    await this.#board.page.evaluate(offerChanges);
    while (this.made.length < count) {
      const name = this.#pick(weighted);
      this.made.push(name);
      await this.#changes[name]();
      // Some changes meet the frames, fonts and pictures of those before them.
      if (this.#share() < 0.3) await this.#board.pause(200 * this.#share());
    }
    await this.#run('rest');
  }

  readonly #changes: Readonly<Record<ChangeName, () => Promise<unknown>>> = {
    draw: async () => {
      const tool = this.#pick([Pen, Pen, Pencil, Highlighter, Highlighter, LocalEraser, CutOut]);
      await this.#run('choose', tool, this.#pick([2, 4, 8, 16, 40]), this.#pick(colors));
      const reach = this.#pick([30, 120, 400]);
      const way = [this.#spot()];
      for (let left = 2 + this.#below(10); left > 0; left--) way.push(this.#spot(way.at(-1), reach));
      await this.#board.stroke(way);
    },
    put: () => this.#run('put', this.#object()),
    place: () => this.#run('place', this.#share(), this.#transform()),
    remove: () => this.#run('remove', this.#share()),
    drag: async () => {
      // A corner scales the selection.
      const place = this.#pick([0.5, 0.5, 1]);
      const from = await this.#run<Spot | undefined>('select', this.#share(), this.#share() < 0.3, place);
      if (from) await this.#board.stroke([from, this.#spot(), this.#spot(), this.#spot()]);
    },
    undo: () => this.#run('undo', 1 + this.#below(3), this.#below(2)),
    paper: () => this.#run('paper', this.#pick(papers), this.#pick(Object.values(BackgroundPattern))),
    zoom: () => this.#run('zoom', this.#pick([1, 1, 0.5, 1.5, 2.3]), ...this.#spot()),
    pan: () => this.#run('pan', this.#below(400) - 200, this.#below(300) - 150),
    slide: () => this.#run('slide', this.#pick(['add', 'duplicate', 'previous', 'next'])),
  };

  #object(): object {
    const color = this.#pick(colors);
    const face = { font: this.#pick(fonts), size: this.#pick([24, 40, 80]), isBold: this.#share() < 0.3 };
    const look = { ...plain, ...face, color };
    const text = { paragraphs: [{ runs: [{ text: this.#pick(words), look }] }] };
    const border = { borderColor: color, borderWidth: this.#pick([2, 8]), borderStyle: this.#pick([1, 2, 3]) };
    const ends = { endCapA: this.#below(3), endCapB: this.#below(3) };
    const shapeType = this.#pick([ShapeType.Rect, ShapeType.Ellipse, ShapeType.Arrow, ShapeType.Star, ShapeType.Line]);
    return {
      transform: this.#transform(),
      ...(this.#share() < 0.2 && { hasShadow: true }),
      ...(this.#share() < 0.2 && { alpha: 0.5 }),
      ...this.#pick([
        { kind: 'text', width: 300, height: 100, text },
        { kind: 'text', width: 250, height: 250, text, isStickyNote: true, backgroundColor: '#ffe57a' },
        { kind: 'equation', width: 100, height: 50, tex: '\\frac{a+b}{2}+\\sqrt{x}', color },
        { kind: 'picture', width: 300, height: 200 },
        { kind: 'shape', width: 200, height: 150, shapeType, ...border, ...ends, fillColor: this.#pick(colors) },
      ]),
    };
  }

  #transform(): AnyObjectRecord['transform'] {
    const angle = this.#pick([0, 0, 6 * this.#share()]);
    const scale = 0.5 + this.#share();
    const [x, y] = [scale * Math.cos(angle), scale * Math.sin(angle)];
    return [x, y, -y, x, ...this.#spot()];
  }

  /** A place on the canvas, beside the toolbar, or one near another. */
  #spot(near: Spot = [600, 350], reach = 600): Spot {
    const [x, y] = near.map((value) => value + this.#below(2 * reach) - reach) as [number, number];
    return [Math.min(Math.max(x, 5), 1190), Math.min(Math.max(y, 5), 700)];
  }

  #below(limit: number): number {
    return Math.floor(limit * this.#share());
  }

  #pick<Value>(values: readonly Value[]): Value {
    return values[this.#below(values.length)]!;
  }

  #share(): number {
    this.#seed = (Math.imul(this.#seed, 1_664_525) + 1_013_904_223) >>> 0;
    return this.#seed / 2 ** 32;
  }

  #run<Result>(name: string, ...values: readonly unknown[]): Promise<Result> {
    return this.#board.page.evaluate(
      ([name, values]) => (window as unknown as Changing).changes[name]!(...values) as Result,
      [name, values] as const,
    );
  }
}

interface Changing {
  changes: Record<string, (...values: readonly unknown[]) => unknown>;
}

/** Runs in the page: makes everything available there that can't be done with the mouse. */
async function offerChanges(): Promise<void> {
  const { context, editor, renderer, settings, toolConfig } = window.whiteboard;
  const engine = context!.engine!;
  const { slides } = engine;
  settings.setUseTransparentBackground(false);
  const picture = new OffscreenCanvas(1200, 800);
  const paint = picture.getContext('2d')!;
  const gradient = paint.createLinearGradient(0, 0, 1200, 800);
  gradient.addColorStop(0, '#4080ff');
  gradient.addColorStop(1, '#ffc040');
  paint.fillStyle = gradient;
  paint.fillRect(0, 0, 1200, 800);
  const file = await engine.addFile(await picture.convertToBlob(), { name: 'sky.png', type: 'image/png' });
  engine.run([{ type: 'put', record: file }]);
  editor.resetUndoAndRedoStack();

  let count = 0;
  const objects = () =>
    (engine.saved.records as AnyObjectRecord[]).filter(({ slide }) => slide && slide === slides.currentId);
  const objectAt = (share: number) => objects()[Math.floor(share * objects().length)];
  const run = (change: object) => engine.run([change as Change]);
  const changes = {
    choose(tool: WhiteboardTool, thickness: number, color: string) {
      for (const name of ['Pen', 'Pencil', 'Highlighter'] as const) {
        toolConfig[`set${name}Thickness`](thickness);
        toolConfig[`set${name}ColorHex`](color);
      }
      toolConfig.setEraserThickness(thickness);
      editor.setTool(tool);
    },
    put(object: AnyObjectRecord) {
      const order = 1 + Math.max(0, ...objects().map((other) => other.order));
      const place = { id: `object-${count++}`, slide: slides.currentId, order };
      run({ type: 'put', record: { ...object, ...place, ...(object.kind === 'picture' && { file: file.id }) } });
    },
    place(share: number, value: AnyObjectRecord['transform']) {
      const object = objectAt(share);
      if (object) run({ type: 'set', id: object.id, field: 'transform', value });
    },
    remove(share: number) {
      const object = objectAt(share);
      if (object) run({ type: 'remove', id: object.id });
    },
    /** Returns a place in the selection's frame, as shares of its size, if the mouse can reach it. */
    select(share: number, isAll: boolean, place: number) {
      editor.setTool(1);
      editor.deselectAll();
      const object = objectAt(share);
      if (isAll) editor.selectAll();
      else if (object) editor.select([object.id]);
      const frame = engine.editor.selectionBoundingRect;
      if (!frame) return;
      const { origin, size } = frame;
      const [x, y] = [origin.x + place * size.width, origin.y + place * size.height];
      return x > 5 && y > 5 && x < 1190 && y < 700 ? [x, y] : undefined;
    },
    undo(steps: number, back: number) {
      for (let step = 0; step < steps; step++) editor.undo();
      for (let step = 0; step < back; step++) editor.redo();
    },
    paper(hex: string, pattern: BackgroundPattern) {
      const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)) as [
        number,
        number,
        number,
      ];
      const color = { red, green, blue, alpha: 255 };
      const background = { ...slides.currentSlideBackground, color, patternType: { value: pattern } };
      slides.changeBackground([slides.currentId], background);
    },
    zoom(zoom: number, x: number, y: number) {
      // Views lie on whole pixels. None of these is just between two, as rounding could go either way.
      const origin = { x: x / 4 + 0.1, y: y / 4 + 0.1 };
      renderer.zoomToFit({ origin, size: { width: 1200 / zoom, height: 800 / zoom } });
    },
    pan: (x: number, y: number) => renderer.moveByInterface({ x, y }),
    async slide(change: 'add' | 'duplicate' | 'previous' | 'next') {
      if (change === 'add') await slides.changeToId(slides.add()!);
      else if (change === 'duplicate') slides.duplicate([slides.currentId]);
      else await slides[change]();
    },
    rest() {
      editor.setTool(4);
      editor.deselectAll();
    },
  };
  Object.assign(window, { changes });
}
