/*
 * Performs gestures on the demo page with mouse, pen, fingers, wheel and keys, and checks what the
 * page writes into its journal. Each row of the table names the expected gesture, device and
 * phases and holds a function that makes the input. The test visits the page anew for each row,
 * runs that function and polls the journal until a matching entry appears.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Bench, type Hands, modifier } from './input.fixture.ts';

let bench: Bench;
beforeAll(async () => {
  bench = await Bench.open();
});
afterAll(() => bench?.close());

const paper = [150, 300] as const;
const card = [470, 400] as const;
/**
 * Shifts a point by the same distance to the right and down: 10 turns the card's [470, 400] into
 * [480, 410], and a negative number goes up and to the left.
 */
const beside = ([x, y]: readonly [number, number], by: number) => [x + by, y + by] as const;

const gestures: [name: string, device: string, phases: string, make: (hands: Hands) => Promise<void>][] = [
  ['Tap', 'mouse', 'start, complete', (hands) => hands.click(paper)],
  ['Tap', 'pen', 'start, complete', (hands) => hands.click(paper, { device: 'pen' })],
  ['Secondary tap', 'mouse', 'start, complete', (hands) => hands.click(paper, { button: 'right' })],
  ['Double tap', 'finger', 'start, update, complete', (hands) => hands.tap([paper], 2)],
  ['Triple tap', 'mouse', 'start, update, complete', (hands) => hands.click(paper, { times: 3 })],
  ['Two-finger tap', '2 fingers', 'start, complete', (hands) => hands.tap([paper, beside(paper, 60)])],
  [
    'Press',
    'finger',
    'start, complete',
    async (hands) => {
      // The finger rests for 600 ms without moving before it lifts, which is what sets a press
      // apart from a tap.
      await hands.touch({ 1: paper });
      await hands.pause(600);
      await hands.lift(1);
    },
  ],
  [
    'Drag',
    'mouse',
    'start, update, complete',
    (hands) => hands.stroke([card, beside(card, 10), beside(card, 60), beside(card, 90)]),
  ],
  [
    'Draw',
    'pen',
    'start, update, complete',
    (hands) => hands.stroke([paper, beside(paper, 10), beside(paper, 60)], { device: 'pen', force: 0.7 }),
  ],
  [
    'Pinch',
    '2 fingers',
    'start, update, complete',
    async (hands) => {
      await hands.touch({ 1: beside(card, -40) });
      // The fingers come down one after the other, at [430, 360] and [510, 440], and then move
      // apart. One finger lifts first and the other still moves a little, as real hands seldom let
      // go at the same moment.
      await hands.touch({ 2: beside(card, 40) });
      for (const by of [50, 70, 90]) await hands.slide({ 1: beside(card, -by), 2: beside(card, by) });
      await hands.lift(1);
      await hands.slide({ 2: beside(card, 100) });
      await hands.lift(2);
    },
  ],
  [
    'Wheel',
    'wheel',
    'start, update, complete',
    async (hands) => {
      // Both turns are sent without waiting in between, so that the second arrives as an update of
      // the same gesture. The single turns in the rows below go from start straight to complete.
      await Promise.all([hands.wheel(card, 10), hands.wheel(card, 10)]);
    },
  ],
  ['Wheel zoom', 'wheel', 'start, complete', (hands) => hands.wheel(card, 10, modifier.control)],
  ['Wheel turn', 'wheel', 'start, complete', (hands) => hands.wheel(card, 10, modifier.shift)],
  [
    'Hover',
    'mouse',
    'start, update, complete',
    async (hands) => {
      for (const by of [0, 10]) await hands.mouse('move', beside(card, by));
      // The mouse rests for a moment before it leaves the card, and leaving is what completes the
      // hover.
      await hands.pause(100);
      await hands.mouse('move', paper);
    },
  ],
  [
    'Control + K',
    'keys',
    'start, update, complete',
    async (hands) => {
      await hands.key('down', 'Control', 'ControlLeft', modifier.control);
      await hands.key('down', 'k', 'KeyK', modifier.control);
      // The repeated key stands for a key that is held down, and it supplies the update phase.
      await hands.key('repeat', 'k', 'KeyK', modifier.control);
      await hands.key('up', 'k', 'KeyK', modifier.control);
      await hands.key('up', 'Control', 'ControlLeft');
    },
  ],
  [
    'A',
    'keys',
    'start, complete',
    async (hands) => {
      await hands.key('down', 'a', 'KeyA');
      // Shift goes down while the key is held, so the release reports "A" instead of "a". The
      // gesture must still complete, although only the code KeyA is the same in both events.
      await hands.key('down', 'Shift', 'ShiftLeft', modifier.shift);
      await hands.key('up', 'A', 'KeyA', modifier.shift);
    },
  ],
];

test.each(gestures)('the demo page recognises the gesture "%s" (%s)', async (name, device, phases, make) => {
  const hands = await bench.visit('/gestures/demo/');
  await make(hands);
  // Other entries may stand in the journal too, so the expected one only has to be among them.
  await expect.poll(() => journal(hands)).toContainEqual([name, device, phases]);
  if (name !== 'Hover' && device !== 'keys') expect(await hands.page.textContent('#caption')).toBe(name);
});

/** Name, device and phases of each gesture; how often a phase came in a row is left out. */
function journal({ page }: Hands): Promise<string[][]> {
  // A part such as "start, update × 3, complete" becomes "start, update, complete", because the
  // number of updates can vary from run to run.
  return page.evaluate(() =>
    [...document.querySelectorAll('#journal li')].map((row) =>
      [...row.children].map((part) => part.textContent!.replace(/ × \d+/g, '')),
    ),
  );
}
