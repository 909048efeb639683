import { earlierLayout, knownLayout, layOut, layOutInSteps, type TextLayout } from './layout.ts';
import { lengthOf, type RichText } from './rich-text.ts';

/**
 * Number of letters that the page lays out at once: a fraction of a second on a slow computer. It gets as many again
 * within a few seconds.
 */
const maxLetters = 10_000;
const lettersPerSecond = 5_000;

/** How long the page lays out long texts before it does something else. */
const slice = 8;

interface Waiting {
  readonly text: RichText;
  readonly width: number;
  readonly letters: number;
  readonly arrived: Set<() => void>;
}

let lettersLeft = maxLetters;
let lastTime = 0;
const queue = new Map<RichText, Waiting>();
let isWorking = false;

/**
 * The layout of a text, or the latest known one, if any, while many letters are laid out little by little: they would
 * hold up the page for seconds. `arrived` is called once when that has finished.
 */
export function layOutPatiently(text: RichText, width: number, arrived?: () => void): TextLayout | undefined {
  const known = knownLayout(text, width);
  if (known) return known;
  const letters = lengthOf(text);
  const now = performance.now();
  lettersLeft = Math.min(maxLetters, lettersLeft + ((now - lastTime) * lettersPerSecond) / 1000);
  lastTime = now;
  if (letters <= lettersLeft) {
    lettersLeft -= letters;
    return layOut(text, width);
  }
  const waiting = queue.get(text);
  const isSame = waiting?.width === width;
  const callbacks = waiting?.arrived ?? new Set();
  if (arrived) callbacks.add(arrived);
  if (!isSame) queue.set(text, { text, width, letters, arrived: callbacks });
  if (!isWorking) void work();
  return earlierLayout(text, width);
}

/** Resolves when a text has been laid out. */
export async function laidOut(text: RichText, width: number): Promise<void> {
  while (!knownLayout(text, width)) {
    await new Promise<void>((resolve) => {
      layOutPatiently(text, width, resolve);
      if (knownLayout(text, width)) resolve();
    });
  }
}

/** Short texts come first: nobody must wait for a greeting because somebody else has pasted a book. */
async function work(): Promise<void> {
  isWorking = true;
  while (queue.size > 0) {
    const next = [...queue.values()].reduce((one, other) => (other.letters < one.letters ? other : one));
    try {
      await layOutInSlices(next);
    } catch (error) {
      console.warn('The whiteboard can’t lay out a text:', error);
    }
    if (queue.get(next.text) === next) queue.delete(next.text);
    for (const arrived of next.arrived) arrived();
  }
  isWorking = false;
}

async function layOutInSlices({ text, width }: Waiting): Promise<void> {
  let start = performance.now();
  for (const _ of layOutInSteps(text, width)) {
    if (performance.now() - start < slice) continue;
    await new Promise((resolve) => setTimeout(resolve, slice));
    start = performance.now();
  }
}
