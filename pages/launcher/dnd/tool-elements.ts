const HINT = 'menu-dnd-focus-hint';
const FRAMES_TO_WAIT = 5;

function toolElement(id: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`[data-dnd-item-id="${CSS.escape(id)}"]`);
}

/** Returns a tool's name for announcements, as it is on the screen. */
export function spokenName(id: string): string {
  const element = toolElement(id);
  const inner = element?.firstElementChild;
  const labelled = (within: Element | null | undefined) =>
    within?.getAttribute('aria-label') ?? within?.querySelector('[aria-label]')?.getAttribute('aria-label');
  return labelled(inner) || textOf(inner) || labelled(element) || textOf(element) || id;
}

/** Returns the text that a screen reader would read. */
function textOf(element: Element | null | undefined): string {
  const copy = element?.cloneNode(true) as Element | undefined;
  for (const hidden of copy?.querySelectorAll('[aria-hidden="true"]') ?? []) hidden.remove();
  return copy?.textContent?.trim() ?? '';
}

export function holdsFocus(id: string): boolean {
  return toolElement(id)?.contains(document.activeElement) ?? false;
}

/** Focuses a tool once it is rendered, without its hint being read again. */
export function focusQuietly(id: string, frames = FRAMES_TO_WAIT): void {
  requestAnimationFrame(() => {
    const element = toolElement(id);
    if (!element) {
      if (frames > 1) focusQuietly(id, frames - 1);
      return;
    }
    const target = element.querySelector<HTMLElement>('[role="button"], [role="menuitem"], [tabindex]') ?? element;
    const described = target.getAttribute('aria-describedby');
    const others = described?.split(/\s+/).filter((name) => name !== HINT);
    if (others?.length) target.setAttribute('aria-describedby', others.join(' '));
    else target.removeAttribute('aria-describedby');
    target.focus();
    if (described !== null) requestAnimationFrame(() => target.setAttribute('aria-describedby', described));
  });
}

export type ToolRects = ReadonlyMap<string, DOMRect>;

export function measureTools(): ToolRects {
  const elements = document.querySelectorAll<HTMLElement>('[data-dnd-item-id]');
  return new Map([...elements].map((element) => [element.dataset.dndItemId!, element.getBoundingClientRect()]));
}

/** Animates every tool from its previous position to the current one. */
export function animateKeyboardMove(before: ToolRects): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  for (const [id, rect] of measureTools()) {
    const from = before.get(id);
    const [x, y] = from ? [from.left - rect.left, from.top - rect.top] : [0, 0];
    if (Math.abs(x) < 0.5 && Math.abs(y) < 0.5) continue;
    const element = toolElement(id)!;
    for (const animation of element.getAnimations()) animation.cancel();
    element.animate([{ transform: `translate(${x}px, ${y}px)` }, { transform: 'none' }], {
      duration: 180,
      easing: 'ease',
    });
  }
}
