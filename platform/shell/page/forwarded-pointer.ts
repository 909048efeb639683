import type { Point } from '#common';

/**
 * Simulates pointer moves in a page whose window lets clicks through: it gets move, enter and leave events for the
 * element below the pointer. `:hover` styles don't react to simulated events.
 */
export class ForwardedPointer {
  #over: Element | undefined;

  /** Moves the simulated pointer; undefined when it has left the page. */
  move(at: Point | undefined): void {
    const next = at && elementAt(at);
    const before = this.#over;
    if (next !== before) {
      this.#over = next;
      const left = pathOf(before);
      const entered = pathOf(next);
      if (before) send(before, ['pointerout', 'mouseout'], at, { relatedTarget: next });
      for (const element of left) if (!entered.includes(element)) send(element, ['pointerleave', 'mouseleave'], at);
      if (next) send(next, ['pointerover', 'mouseover'], at, { relatedTarget: before });
      for (const element of entered.reverse()) {
        if (!left.includes(element)) send(element, ['pointerenter', 'mouseenter'], at);
      }
    }
    if (next) send(next, ['pointermove', 'mousemove'], at);
  }
}

function elementAt({ x, y }: Point): Element | undefined {
  let element = document.elementFromPoint(x, y);
  while (element?.shadowRoot) {
    const inner = element.shadowRoot.elementFromPoint(x, y);
    if (!inner || inner === element) break;
    element = inner;
  }
  return element ?? undefined;
}

function pathOf(element: Element | undefined): Element[] {
  const path: Element[] = [];
  for (let at = element; at; at = at.parentElement ?? (at.getRootNode() as ShadowRoot).host) path.push(at);
  return path;
}

function send(target: Element, types: readonly [string, string], at: Point | undefined, more: MouseEventInit = {}) {
  const travels = !types[0].endsWith('enter') && !types[0].endsWith('leave');
  const place = at && { clientX: at.x, clientY: at.y, screenX: at.x + window.screenX, screenY: at.y + window.screenY };
  const init = { ...place, ...more, view: window, bubbles: travels, cancelable: travels, composed: true };
  target.dispatchEvent(new PointerEvent(types[0], { ...init, pointerId: 1, pointerType: 'mouse', isPrimary: true }));
  target.dispatchEvent(new MouseEvent(types[1], init));
}
