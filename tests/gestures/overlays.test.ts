import { afterAll, beforeAll, expect, test } from 'vitest';
import { Bench, type Hands } from './input.fixture.ts';

let bench: Bench;
beforeAll(async () => {
  bench = await Bench.open();
});
afterAll(() => bench?.close());

/** The events so far. An event that was repeated in a row is listed once. */
async function heard({ page }: Hands): Promise<string[]> {
  const events = await page.evaluate(() => window.heard.map(({ name, phase }) => `${name} ${phase}`));
  return events.filter((event, index) => event !== events[index - 1]);
}

test('a mouse press that moves by 2 pixels becomes a drag and cancels the tap', async () => {
  const hands = await bench.visit('/tests/gestures/page/#cover');
  await hands.click([100, 100]);
  await hands.stroke([
    [100, 100],
    [102, 100],
    [180, 100],
  ]);
  expect(await heard(hands)).toEqual([
    'mouse-tap start',
    'mouse-tap complete',
    'mouse-tap start',
    'mouse-drag start',
    'mouse-drag update',
    'mouse-tap cancel',
    'mouse-drag update',
    'mouse-drag complete',
  ]);
});

test('a mouse drag continues outside the surface and the page until the button is released', async () => {
  const hands = await bench.visit('/tests/gestures/page/#cover');
  await hands.mouse('down', [800, 100]);
  await hands.mouse('move', [1000, 100]);
  await hands.mouse('move', [1400, 100]);
  expect((await heard(hands)).at(-1)).toBe('mouse-drag update');
  await hands.mouse('up', [1400, 100]);
  expect((await heard(hands)).at(-1)).toBe('mouse-drag complete');
});

test("a drag with a finger doesn't scroll the page, and the wheel ends the drag", async () => {
  const hands = await bench.visit('/tests/gestures/page/#cover');
  await hands.touch({ 1: [300, 500] });
  for (let y = 480; y >= 200; y -= 40) await hands.slide({ 1: [300, y] });
  await hands.wheel([300, 300], 120);
  await hands.lift(1);
  await hands.pause(100);
  expect(await heard(hands)).toEqual([
    'touch-tap start',
    'touch-drag start',
    'touch-drag update',
    'touch-tap cancel',
    'touch-drag update',
    'wheel start',
    'touch-drag complete',
    'wheel complete',
  ]);
  expect(await hands.page.evaluate(() => scrollY)).toBe(0);

  await hands.wheel([1000, 300], 120);
  await expect.poll(() => hands.page.evaluate(() => scrollY)).toBeGreaterThan(0);
});

test('a drag cancels a hover, which starts again afterwards', async () => {
  const hands = await bench.visit('/tests/gestures/page/#spot');
  await hands.mouse('move', [100, 100]);
  await hands.stroke([
    [110, 100],
    [150, 100],
  ]);
  await hands.pause(50);
  await hands.mouse('move', [200, 100]);
  const events = await heard(hands);
  expect(events.slice(0, 5)).toEqual(['hover start', 'hover update', 'drag start', 'drag update', 'hover cancel']);
  expect(events).toContain('drag complete');
  expect(events.lastIndexOf('hover start')).toBeGreaterThan(events.indexOf('hover cancel'));
});

test.each([
  ['beside the spot is recognised', 600, true],
  ['on the spot is ignored', 200, false],
])('a two-finger tap %s', async (_, x, toggles) => {
  const hands = await bench.visit('/tests/gestures/page/#spot');
  await hands.tap([
    [x, 200],
    [x + 60, 200],
  ]);
  expect((await heard(hands)).includes('toggle complete')).toBe(toggles);
});

test('ten fingers draw ten separate strokes, each with its events in the right order', async () => {
  const hands = await bench.visit('/tests/gestures/page/#paper');
  const row = (y: number) => Object.fromEntries(Array.from({ length: 10 }, (_, n) => [n, [80 + 70 * n, y] as const]));
  await hands.touch(row(100));
  for (let y = 120; y <= 300; y += 20) await hands.slide(row(y));
  await hands.lift(0, 2, 4, 6, 8);
  await hands.slide({ 1: [150, 400], 9: [710, 400] });
  await hands.lift(1, 3, 5, 7, 9);
  const events = await hands.page.evaluate(() => window.heard);
  const strokes = [...new Set(events.map(({ gestureId }) => gestureId))].map((id) =>
    events
      .filter(({ gestureId }) => gestureId === id)
      .map(({ phase }) => phase)
      .join(' '),
  );
  expect(strokes).toHaveLength(10);
  for (const stroke of strokes) expect(stroke).toMatch(/^start( update){5,} complete$/);
});
