import type { Size } from '#common';
import { areaOf, type Box, isWithin } from '../boxes.ts';
import { typeOf } from '../import/file-type.ts';
import type { FileHash } from '../records/index.ts';
import { choosePieces, coarseExtent, extentFor, type Piece } from './pieces.ts';
import type { Extent, RasterFile } from './raster.ts';
import { type PageLink, type PictureSource, sourceFor } from './source.ts';

/** The picture that an object shows, and its size in the object's own units. */
export interface ShownPicture extends Size {
  readonly file: FileHash;
  /** Page of a document, from 0. */
  readonly page?: number;
  /** Time in a video, in milliseconds. */
  readonly time?: number;
  /** The visible part, as fractions of the picture. Omitted if all of it is visible. */
  readonly crop?: readonly [left: number, top: number, right: number, bottom: number];
}

/** `coming` while there is nothing to draw yet. */
export type PictureState = 'shown' | 'coming' | 'broken';

/** The part of `Pictures` that objects use to draw themselves. */
export type PictureDrawer = Pick<Pictures, 'draw' | 'linksOf'>;

/** An object that shows a picture, and how it is seen. */
export interface Viewer {
  readonly id: string;
  /** Pixels per unit of the object. */
  readonly scale: number;
  /** The visible part of the object, in its own units. */
  readonly seen: Box;
  /** Whether the object is still in view. */
  isInView(): boolean;
  /** Called when there is more to draw. Undefined for a drawing that isn't repainted, such as a thumbnail. */
  readonly again: (() => void) | undefined;
}

/** One picture of a file, as far as it is loaded. */
interface Artwork {
  readonly file: FileHash;
  /** Which picture of the file this is, as for `PictureSource`. */
  readonly part: number;
  content?: RasterFile;
  source?: PictureSource;
  size?: Size;
  isBroken: boolean;
  isBusy: boolean;
  pieces: readonly Kept[];
  links?: readonly PageLink[];
  /** What would make it sharp where it was last seen. */
  wish?: Wish;
  /** Objects that wait for a sharper picture. */
  readonly viewers: Map<string, Viewer>;
}

interface Wish {
  /** Pixels per unit of the picture. */
  readonly scale: number;
  readonly seen: Box;
  readonly time: number;
}

interface Kept extends Piece {
  shownAt: number;
}

/** Maximum number of pixels of all cached pieces. Each takes four bytes. */
const room = 64e6;
/** Pictures shown within this time count as being on the screen together. */
const moment = 2000;
/** After a frame with new pictures, the next such frame waits this many times as long as that one took. */
const restShare = 2;
/** Maximum number of attempts to draw something with all pictures sharp. After that it stays as it is. */
const maxRounds = 6;

/**
 * Caches what is needed to show the pictures of a board sharply where they are visible, and no more. Missing parts are
 * drawn in other threads, the latest request first.
 */
export class Pictures {
  readonly #contentOf: (file: FileHash) => Blob | undefined;
  readonly #artworks = new Map<string, Artwork>();
  readonly #types = new Map<FileHash, Promise<string>>();
  /** Pictures that need more detail, the latest request last. */
  readonly #queue = new Set<Artwork>();
  readonly #busy = new Map<PictureSource, number>();
  readonly #works = new Set<Promise<void>>();
  readonly #toTell = new Map<string, Viewer>();
  #isTelling = false;
  #pixels = 0;
  #missing = 0;
  /** Scale of new pieces at some time: below 1 if the screen shows more than the cache can hold. */
  #sharpness = { value: 1, time: 0 };

  /** `contentOf` returns the content of a file, if it is there. */
  constructor(contentOf: (file: FileHash) => Blob | undefined) {
    this.#contentOf = contentOf;
  }

  /** Draws a picture in its object, as sharp as it is available now. Requests a sharper one if necessary. */
  draw(context: CanvasRenderingContext2D, shown: ShownPicture, viewer: Viewer): PictureState {
    const artwork = this.#find(shown);
    const { size, source } = artwork;
    if (artwork.isBroken) return 'broken';
    if (!size || !source) {
      this.#missing += artwork.content ? 1 : 0;
      wait(artwork, viewer);
      return 'coming';
    }
    const [left, top, right, bottom] = shown.crop ?? [0, 0, 1, 1];
    const part = scaled({ left, top, right, bottom }, size.width, size.height);
    const across = (part.right - part.left) / shown.width;
    const down = (part.bottom - part.top) / shown.height;
    const seen = overlap(part, moved(scaled(viewer.seen, across, down), part));
    if (areaOf(seen) === 0) return 'shown';
    artwork.wish = { scale: viewer.scale / Math.min(across, down), seen, time: performance.now() };
    const { chosen, isSharp } = choosePieces(artwork.pieces, this.#wanted(artwork), seen, source.isOpaque);
    if (!isSharp) this.#ask(artwork, viewer);
    context.save();
    for (const piece of chosen) {
      // Better smoothing is slow, and only needed if the picture is reduced a lot.
      context.imageSmoothingQuality = piece.scale > 2 * artwork.wish.scale ? 'medium' : 'low';
      (piece as Kept).shownAt = performance.now();
      const from = overlap(part, piece.box);
      const source = scaled(moved(from, piece.box, -1), piece.scale, piece.scale);
      const target = scaled(moved(from, part, -1), 1 / across, 1 / down);
      context.drawImage(piece.image, ...rectOf(source), ...rectOf(target));
      // Only the lowest piece may have a shadow.
      context.shadowColor = 'transparent';
    }
    context.restore();
    return chosen.length > 0 ? 'shown' : 'coming';
  }

  /** The links on a page. They are known after it was first drawn. */
  linksOf({ file, page = 0 }: Pick<ShownPicture, 'file' | 'page'>): readonly PageLink[] {
    return this.#artworks.get(`${file}/${page}`)?.links ?? [];
  }

  /** Calls `draw` again until all its pictures are sharp: for drawings that aren't repainted later. */
  async complete(draw: () => void): Promise<void> {
    for (let round = 0; round < maxRounds; round += 1) {
      this.#missing = 0;
      draw();
      if (this.#missing === 0) return;
      await Promise.resolve();
      while (this.#works.size > 0) await Promise.allSettled(this.#works);
    }
  }

  /** Called when a missing file has arrived. */
  arrived(file: FileHash): void {
    for (const artwork of this.#artworks.values()) if (artwork.file === file) this.#open(artwork);
  }

  /** Drops everything that was drawn. It is drawn again when it is next shown. */
  forget(): void {
    for (const artwork of this.#artworks.values()) {
      for (const piece of artwork.pieces) this.#drop(piece);
      artwork.pieces = [];
    }
  }

  destroy(): void {
    this.#queue.clear();
    this.forget();
    this.#artworks.clear();
  }

  #find({ file, page, time }: ShownPicture): Artwork {
    const part = page ?? time ?? 0;
    const key = `${file}/${part}`;
    let artwork = this.#artworks.get(key);
    if (!artwork) {
      artwork = { file, part, isBroken: false, isBusy: false, pieces: [], viewers: new Map() };
      this.#artworks.set(key, artwork);
    }
    if (!artwork.content) this.#open(artwork);
    return artwork;
  }

  #open(artwork: Artwork): void {
    const content = this.#contentOf(artwork.file);
    if (!content || artwork.content) return;
    artwork.content = { id: artwork.file, content };
    this.#start(artwork, this.#measure(artwork, artwork.content));
  }

  async #measure(artwork: Artwork, file: RasterFile): Promise<void> {
    // Read the type once for each file: a document may have hundreds of pages.
    const reading = this.#types.get(file.id) ?? readType(file.content);
    this.#types.set(file.id, reading);
    const type = await reading;
    const source = await sourceFor(type);
    if (!source) throw new Error(`Nothing shows files of type "${type}"`);
    artwork.size = await source.measure(file, artwork.part);
    artwork.source = source;
  }

  /** The part of a picture to draw next. */
  #wanted({ size, source, wish, pieces }: Artwork): Extent {
    const wanted = extentFor(size!, wish!.scale * this.#sharpnessNow(), wish!.seen, source!.isVector);
    // Draw the whole picture coarsely first, so that panning always shows something.
    const coarse = coarseExtent(size!, source!.isVector);
    return pieces.length === 0 && wanted.scale > coarse.scale ? coarse : wanted;
  }

  #ask(artwork: Artwork, viewer: Viewer): void {
    this.#missing += 1;
    wait(artwork, viewer);
    this.#queue.delete(artwork);
    this.#queue.add(artwork);
    // Wait until everything in this frame has made its requests.
    queueMicrotask(() => this.#work());
  }

  #work(): void {
    for (const artwork of [...this.#queue].reverse()) {
      const source = artwork.source!;
      const busy = this.#busy.get(source) ?? 0;
      if (artwork.isBusy || busy >= source.parallel) continue;
      this.#queue.delete(artwork);
      if (![...artwork.viewers.values()].some((viewer) => viewer.isInView())) {
        artwork.viewers.clear();
        continue;
      }
      this.#busy.set(source, busy + 1);
      artwork.isBusy = true;
      const drawn = this.#draw(artwork, this.#wanted(artwork)).finally(() => {
        this.#busy.set(source, this.#busy.get(source)! - 1);
        artwork.isBusy = false;
      });
      this.#start(artwork, drawn);
    }
  }

  /** Follows some work on a picture, and notifies the waiting objects when it ends. */
  #start(artwork: Artwork, work: Promise<void>): void {
    const ended = work
      .catch((error) => {
        console.warn('The whiteboard can’t show a file:', error);
        artwork.isBroken = true;
        this.#queue.delete(artwork);
      })
      .then(() => {
        this.#works.delete(ended);
        for (const [id, viewer] of artwork.viewers) this.#toTell.set(id, viewer);
        artwork.viewers.clear();
        this.#tell();
        this.#work();
      });
    this.#works.add(ended);
  }

  /**
   * Asks waiting objects to redraw. When many pictures overlap, each redraw repaints them all, so several are collected
   * for one frame.
   */
  #tell(): void {
    if (this.#isTelling || this.#toTell.size === 0) return;
    this.#isTelling = true;
    const viewers = [...this.#toTell.values()];
    this.#toTell.clear();
    for (const viewer of viewers) viewer.again?.();
    const start = performance.now();
    requestAnimationFrame(() =>
      setTimeout(() => {
        const pause = restShare * (performance.now() - start);
        setTimeout(() => {
          this.#isTelling = false;
          this.#tell();
        }, pause);
      }),
    );
  }

  async #draw(artwork: Artwork, extent: Extent): Promise<void> {
    const { content, part, size, source } = artwork;
    const image = await source!.draw(content!, part, size!, extent);
    artwork.links ??= await source!.links?.(content!, part);
    const isKept = ({ box, scale }: Piece) => scale > extent.scale || !isWithin(box, extent.box);
    for (const piece of artwork.pieces) if (!isKept(piece)) this.#drop(piece);
    artwork.pieces = [...artwork.pieces.filter(isKept), { ...extent, image, shownAt: performance.now() }];
    this.#pixels += image.width * image.height;
    this.#tidy();
  }

  #sharpnessNow(): number {
    const time = performance.now();
    if (time - this.#sharpness.time > moment / 10) {
      const wishes = [...this.#artworks.values()].flatMap(({ wish }) => wish ?? []);
      const together = wishes.filter((wish) => time - wish.time < moment);
      const pixels = together.reduce((sum, { seen, scale }) => sum + areaOf(seen) * scale ** 2, 0);
      // The drawn area can be twice as large as the visible one.
      this.#sharpness = { value: Math.min(1, Math.sqrt(room / 2 / pixels)), time };
    }
    return this.#sharpness.value;
  }

  /** Frees memory, beginning with the pieces that weren't shown for the longest time. */
  #tidy(): void {
    if (this.#pixels <= room) return;
    const all = [...this.#artworks.values()].flatMap((artwork) => artwork.pieces.map((piece) => ({ artwork, piece })));
    all.sort((one, other) => one.piece.shownAt - other.piece.shownAt);
    for (const { artwork, piece } of all) {
      if (this.#pixels <= room * 0.8) return;
      artwork.pieces = artwork.pieces.filter((other) => other !== piece);
      this.#drop(piece);
    }
  }

  #drop({ image }: Piece): void {
    this.#pixels -= image.width * image.height;
    image.close();
  }
}

/** The thumbnail of an object must not take the place of the object on the board, which would stay blank. */
function wait({ viewers }: Artwork, viewer: Viewer): void {
  viewers.set(viewer.again ? viewer.id : 'drawn once', viewer);
}

async function readType(file: Blob): Promise<string> {
  return typeOf(new Uint8Array(await file.slice(0, 4096).arrayBuffer()));
}

function scaled({ left, top, right, bottom }: Box, across: number, down: number): Box {
  return { left: left * across, top: top * down, right: right * across, bottom: bottom * down };
}

/** Moves a box by the top left corner of another one, or back if `way` is -1. */
function moved({ left, top, right, bottom }: Box, corner: Box, way: 1 | -1 = 1): Box {
  const [x, y] = [way * corner.left, way * corner.top];
  return { left: left + x, top: top + y, right: right + x, bottom: bottom + y };
}

function overlap(one: Box, other: Box): Box {
  return {
    left: Math.max(one.left, other.left),
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
  };
}

function rectOf({ left, top, right, bottom }: Box): [x: number, y: number, width: number, height: number] {
  return [left, top, right - left, bottom - top];
}
