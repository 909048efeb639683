/** The direction of each arrow key. */
export const arrows: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

export function buttonsIn(element: HTMLElement | null): HTMLButtonElement[] {
  return [...(element?.querySelectorAll('button') ?? [])];
}

/** The nearest button in a direction. Distance to the side counts three times. */
export function nearest(
  from: HTMLElement,
  buttons: readonly HTMLButtonElement[],
  [x, y]: readonly [number, number],
): HTMLButtonElement | undefined {
  const start = middleOf(from);
  let best: { button: HTMLButtonElement; away: number } | undefined;
  for (const button of buttons) {
    const middle = middleOf(button);
    const [wide, high] = [middle.x - start.x, middle.y - start.y];
    const ahead = wide * x + high * y;
    const away = ahead + 3 * Math.abs(wide * y + high * x);
    if (ahead > 4 && (!best || away < best.away)) best = { button, away };
  }
  return best?.button;
}

function middleOf(element: HTMLElement): { x: number; y: number } {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
