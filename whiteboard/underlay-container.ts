import type { Size } from '#common';

/** A CSS matrix from the element's pixels to those of the container. */
interface Matrix {
  a: number;
  b: number;
  c: number;
  d: number;
  e: number;
  f: number;
}

/** Page elements that the engine places under its canvas. */
export class UnderlayContainer {
  readonly #container: (HTMLElement & { objects?: Record<string, HTMLElement> }) | null;
  readonly #activeObjects = new Map<string, HTMLElement>();

  constructor(id: string) {
    this.#container = document.getElementById(id);
  }

  getContainerId(): string | undefined {
    return this.#container?.id;
  }

  addObject(id: string, element: HTMLElement): boolean {
    if (this.#activeObjects.has(id)) return false;
    this.#container?.append(element);
    this.#activeObjects.set(id, element);
    return true;
  }

  removeObject(id: string): void {
    this.#activeObjects.get(id)?.remove();
    this.#activeObjects.delete(id);
  }

  updateObject(id: string, { a, b, c, d, e, f }: Matrix, { width, height }: Size, zIndex: number): boolean {
    const element = this.#activeObjects.get(id) ?? this.#adopt(id);
    if (!element) return false;
    Object.assign(element.style, {
      position: 'absolute',
      transformOrigin: 'top left',
      transform: `matrix(${[a, b, c, d, e, f].join(', ')})`,
      width: `${width}px`,
      height: `${height}px`,
      top: '0px',
      left: '0px',
      zIndex: String(zIndex),
    });
    return true;
  }

  clearObjects(): void {
    for (const id of [...this.#activeObjects.keys()]) this.removeObject(id);
  }

  /** Adds an element that the page has put into the container's own list. */
  #adopt(id: string): HTMLElement | undefined {
    const { objects } = this.#container ?? {};
    const element = objects && Object.hasOwn(objects, id) ? objects[id] : undefined;
    if (element) this.addObject(id, element);
    return element;
  }
}
