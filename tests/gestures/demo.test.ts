import { afterAll, beforeAll, expect, test } from 'vitest';
import { Bench, type Hands, modifier } from './input.fixture.ts';

let bench: Bench;
beforeAll(async () => {
  bench = await Bench.open();
});
afterAll(() => bench?.close());

test('try', async () => {
  const hands = await bench.visit('/gestures/demo/');
  hands.page.on('console', (m) => console.log(m.text()));
  hands.page.on('pageerror', (m) => console.log(m));
  await hands.pause(300);
  await hands.click([200, 300]);
  await hands.pause(400);
  await hands.click([200, 300]);
  await hands.click([200, 300]);
  await hands.pause(400);
  await hands.stroke([
    [470, 400],
    [480, 410],
    [520, 450],
    [560, 460],
  ]);
  await hands.stroke([
    [100, 400],
    [110, 410],
    [120, 480],
    [160, 560],
    [300, 420],
  ]);
  await hands.stroke(
    [
      [100, 300],
      [110, 310],
      [120, 380],
      [160, 460],
      [300, 320],
    ],
    { device: 'pen', force: 0.8 },
  );
  await hands.touch({ 1: [400, 380] });
  await hands.touch({ 2: [500, 480] });
  await hands.slide({ 1: [390, 370], 2: [510, 490] });
  await hands.slide({ 1: [370, 340], 2: [530, 530] });
  await hands.slide({ 1: [350, 310], 2: [550, 550] });
  await hands.lift(1);
  await hands.slide({ 2: [580, 550] });
  await hands.lift(2);
  await hands.wheel([400, 400], 30);
  await hands.wheel([400, 400], 30);
  await hands.pause(100);
  await hands.wheel([400, 400], 30, modifier.control);
  await hands.pause(100);
  await hands.wheel([400, 400], 30, modifier.shift);
  await hands.pause(100);
  await hands.key('down', 'Control', 'ControlLeft', 2);
  await hands.key('down', 'k', 'KeyK', 2);
  await hands.key('repeat', 'k', 'KeyK', 2);
  await hands.key('up', 'k', 'KeyK', 2);
  await hands.key('up', 'Control', 'ControlLeft');
  await hands.pause(100);
  await hands.page.screenshot({ path: '/tmp/gst-demo.png' });
  console.log(await hands.page.locator('#journal').innerText());
  expect(1).toBe(1);
});
