/** Builds an element with its properties and children. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const built = Object.assign(document.createElement(tag), properties);
  built.append(...children);
  return built;
}

export function button(className: string, label: string, onclick: (event: MouseEvent) => void, ...children: Node[]) {
  return element('button', { type: 'button', className, ariaLabel: label, title: label, onclick }, ...children);
}

/** Positions a box at coordinates of the desktop. */
export function place(
  box: HTMLElement,
  { x, y, width, height }: { x: number; y: number; width: number; height: number },
) {
  Object.assign(box.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
}

/**
 * Hides a box from screen readers, or shows it to them again. It loses the keyboard focus first, because the browser
 * goes on showing what has it.
 */
export function hideFromReaders(box: HTMLElement, hidden: boolean): void {
  const focused = document.activeElement;
  if (hidden && focused instanceof HTMLElement && box.contains(focused)) focused.blur();
  box.ariaHidden = String(hidden);
}
