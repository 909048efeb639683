import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { hear } from '../accessibility.fixture.ts';
import { Faces } from './faces.fixture.ts';

let faces: Faces;
beforeAll(async () => {
  faces = await Faces.start();
});
afterAll(() => faces?.stop());

const time = (hours: number, minutes: number, seconds: number) => ({ timerTime: { hours, minutes, seconds } });

test('a countdown can be set, started, paused and reset by keyboard', async () => {
  const face = await faces.open({ appMode: 'Timer' });
  const { keyboard } = face.page;
  await face.page.focus('#minutes-timer');
  const ways: string[] = [];
  for (const key of ['ArrowUp', 'ArrowRight', 'ArrowDown', 'ArrowDown', 'ArrowLeft', 'Enter']) {
    await keyboard.press(key);
    ways.push(await face.focused());
  }
  expect(ways).toEqual([
    'mins_uparrow',
    'sec_uparrow',
    'seconds-timer',
    'sec_downarrow',
    'mins_downarrow',
    'mins_downarrow',
  ]);
  await expect.poll(() => face.kept()).toBe('0:04:00');
  await face.page.locator('.time-editor [aria-live]', { hasText: '4 Minutes' }).waitFor({ state: 'attached' });

  await face.page.focus('#play-icon-button');
  await keyboard.press('Enter');
  expect(await face.focused()).toBe('pause-icon-button');
  await expect.poll(() => face.name('minutes-timer')).toBe('3 Minutes Edit minutes');
  await face.openDrawer();
  await keyboard.press('Escape');
  expect(await face.focused()).toBe('pause-icon-button');
  await face.closeDrawer();
  await keyboard.press('Escape');
  expect(await face.focused()).toBe('play-icon-button');
  await face.page.focus('#reset-icon-button');
  await keyboard.press('Enter');
  expect(await face.focused()).toBe('play-icon-button');
  expect(await face.name('play-icon-button')).toBe('Digital Timer 4 Minutes Play');
});

test('the end of a countdown is announced, and then the set time is shown again', async () => {
  const face = await faces.open({ appMode: 'Timer', ...time(0, 0, 2), endPhrase: { fileName: 'e1' } });
  const said = hear(face.page, 'Time complete');
  await face.page.click('#play-icon-button');
  await said;
  await expect.poll(() => face.name('play-icon-button')).toBe('Digital Timer 2 Seconds Play');
});

test.each(['pointer', 'finger'])(
  'an arrow that is held changes the time until the %s slides off, and the shown time is saved',
  async (by) => {
    const face = await faces.open({ appMode: 'Timer' });
    const { x, y, width, height } = (await face.page.locator('#mins_uparrow').boundingBox())!;
    const { press, slide, lift } = by === 'finger' ? await finger(face.page) : pointer(face.page);
    await press(x + width / 2, y + height / 2);
    await expect.poll(() => face.name('minutes-timer')).toMatch(/^(9|\d\d) Minutes/);
    expect(await face.kept()).toBe('0:05:00');
    await slide(5, 5);
    await expect.poll(() => face.kept()).not.toBe('0:05:00');
    const shown = Number.parseInt((await face.name('minutes-timer'))!, 10);
    expect(await face.kept()).toBe(`0:${`${shown}`.padStart(2, '0')}:00`);
    await lift();
  },
);

function pointer({ mouse }: Page) {
  return {
    press: (x: number, y: number) => mouse.move(x, y).then(() => mouse.down()),
    slide: (x: number, y: number) => mouse.move(x, y),
    lift: () => mouse.up(),
  };
}

/** `touchscreen` can only tap. */
async function finger(page: Page) {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  return {
    press: (x: number, y: number) => touch('touchStart', [{ x, y }]),
    slide: (x: number, y: number) => touch('touchMove', [{ x, y }]),
    lift: () => touch('touchEnd', []),
  };
}

test('typed seconds over 59 become minutes, and Play is disabled while the time is zero', async () => {
  const face = await faces.open({ appMode: 'Timer', ...time(0, 0, 0) });
  const play = face.page.locator('#play-icon-button');
  expect(await play.isDisabled()).toBe(true);
  await face.page.click('#seconds-timer');
  await face.page.keyboard.type('0');
  expect(await play.isDisabled()).toBe(true);
  await face.page.keyboard.press('Backspace');
  await face.page.keyboard.type('7x59');
  await play.click();
  expect(await face.kept()).toBe('0:01:15');
  expect(await face.name('pause-icon-button')).toMatch(/^Digital Timer 1 Minute 1\d Seconds Pause$/);

  await face.page.click('#reset-icon-button');
  await face.page.click('#minutes-timer');
  await face.page.keyboard.type('10');
  await face.page.click('#mins_uparrow');
  await expect.poll(() => face.kept()).toBe('0:11:15');
});

test('the dial can be set by touch while the countdown is stopped, and by keyboard at any time', async () => {
  const face = await faces.open({ appMode: 'Timer', showTimerClockType: true, ...time(2, 30, 0) });
  await expect.poll(() => face.kept()).toBe('1:00:00');
  const { x, y, width, height } = (await face.page.locator('#base-timer__svg').boundingBox())!;
  /** `far`: from the middle of the dial, of whose width it is 240 parts. */
  const at = (minute: number, far: number): [x: number, y: number] => {
    const angle = (minute * Math.PI) / 30;
    const radius = (far * width) / 240;
    return [x + width / 2 + radius * Math.sin(angle), y + height / 2 - radius * Math.cos(angle)];
  };
  const tap = (minute: number, far: number) => face.page.touchscreen.tap(...at(minute, far));
  await tap(21, 88);
  await expect.poll(() => face.kept()).toBe('0:20:00');
  await tap(21, 108);
  await expect.poll(() => face.kept()).toBe('0:21:00');

  // The time follows the finger, and is stored only when the finger lifts.
  const { press, slide, lift } = await finger(face.page);
  await press(...at(21, 108));
  for (const minute of [24, 28, 33]) await slide(...at(minute, 108));
  await expect.poll(() => face.name('play-icon-button')).toBe('Analog Timer 33 Minutes Play');
  expect(await face.kept()).toBe('0:21:00');
  await lift();
  await expect.poll(() => face.kept()).toBe('0:33:00');

  await face.page.click('#play-icon-button');
  await tap(40, 88);
  expect(await face.kept()).toBe('0:33:00');
  await face.page.focus('[id="60s"]');
  for (const key of ['ArrowLeft', 'ArrowUp', 'ArrowRight', 'ArrowRight']) await face.page.keyboard.press(key);
  expect(await face.focused()).toBe('2s');
  await face.page.keyboard.press('Enter');
  expect(await face.kept()).toBe('0:02:00');
  await face.page.keyboard.press('Tab');
  expect(await face.focused()).toBe('reset-icon-button');

  await face.openDrawer();
  await face.page.locator('#play-icon-button').waitFor();
  await face.closeDrawer();
  await face.page.locator('#pause-icon-button').waitFor();
});

test('a screen reader gets the stopwatch’s time, and a reset returns it to zero', async () => {
  const face = await faces.open({ appMode: 'Stopwatch', showCentiseconds: true });
  await face.page.click('#play-icon-button');
  await face.page.getByText('Stopwatch started').waitFor({ state: 'attached' });
  await face.page.click('#pause-icon-button');
  expect(await face.name('play-icon-button')).toMatch(/^Stopwatch .*Centiseconds? Play$/);
  await face.page.click('#reset-icon-button');
  expect(await face.name('play-icon-button')).toBe('Stopwatch Play');
});

test('a clock shows another time zone, and a screen reader gets the time in Arabic', async () => {
  const timeZone = { value: 'Kathmandu, NP', label: '', zone: 'Asia/Kathmandu' };
  const face = await faces.open({ appMode: 'Clock', show24HrsClockFormat: true, timeZone }, 'ar');
  const live = face.page.locator('[aria-live]').first();
  await expect.poll(() => live.textContent()).not.toBe('');
  const spoken = await live.textContent();
  const hour = Number(new Date().toLocaleTimeString('en-GB', { timeZone: 'Asia/Kathmandu' }).slice(0, 2));
  const words: Record<string, string> = (await import('../../i18n/timer/ar.json')).default;
  expect([hour, hour + 23].map((at) => `الساعة. ${words[at % 24]}`).some((text) => spoken!.startsWith(text))).toBe(
    true,
  );
});
