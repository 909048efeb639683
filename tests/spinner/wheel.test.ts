import type { Frame } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { list, type OpenSpinner, Spinners } from './spinner.fixture.ts';

let spinners: Spinners;
beforeAll(async () => {
  spinners = await Spinners.start();
});
afterAll(() => spinners?.stop());

const pupils = ['Ada', 'Ben', 'Chloé', 'David', 'Emma', 'Finn', 'Grace'];

/** The slice under the pointer, computed from the drawn wheel. */
function sliceAtPointer({ frame }: OpenSpinner): Promise<string | undefined> {
  return frame.evaluate(() => {
    const { left, top, height } = document.getElementById('spinner-right-arrow')!.getBoundingClientRect();
    const slices = document.elementsFromPoint(left - 4, top + height / 2).map((element) => element.closest('.slice'));
    return slices.find((slice) => slice)?.id;
  });
}

/** A busy machine may not see a short spin, so the page counts. */
async function countSpins(frame: Frame): Promise<() => Promise<number>> {
  await frame.evaluate(() => {
    const wheel = document.getElementById('spinner-svg-g')!;
    Object.assign(window, { spins: 0 });
    new MutationObserver(() => {
      if (wheel.classList.contains('chartholder-spinning')) (window as unknown as { spins: number }).spins += 1;
    }).observe(wheel, { attributeFilter: ['class'] });
  });
  return () => frame.evaluate('spins');
}

test('after a click, a flick or Enter, the result is the slice at the pointer', async () => {
  const spinner = await spinners.open({ lists: [list(1, pupils, { displaySelection: false, spinDuration: 1.5 })] });
  const { page, frame } = spinner;
  const box = (await frame.locator('#chart').boundingBox())!;
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  const flick = async () => {
    await page.mouse.move(x + 100, y + 60);
    await page.mouse.down();
    await page.mouse.move(x + 100, y - 60, { steps: 4 });
    await page.mouse.up();
  };
  const spins = await countSpins(frame);
  const ways = [() => page.mouse.click(x, y), flick, () => frame.locator('#spinnerCircleInner').press('Enter')];
  for (const [before, spin] of ways.entries()) {
    await spin();
    await expect.poll(spins).toBe(before + 1);
    const chosen = frame.locator('.slice.selected');
    await chosen.waitFor();
    expect(await sliceAtPointer(spinner)).toBe(await chosen.getAttribute('id'));
    const title = pupils[Number((await chosen.getAttribute('id'))!.replace('spinner-g-slice', ''))];
    await frame.getByText(`Result is ${title} button`).waitFor({ state: 'attached' });
  }
  // A click elsewhere on the wheel only hides the result.
  await page.mouse.click(x + 100, y + 60);
  await frame.locator('.slice.selected').waitFor({ state: 'detached' });
  expect(await spins()).toBe(ways.length);
  await spinner.close();
});

test('in a contrast theme the result stays dark on its light disc', async () => {
  const spinner = await spinners.open();
  await spinner.frame.locator('#spinnerCircleInner').press('Enter');
  const result = spinner.frame.locator('#cirDivTxtPWA');
  const color = () => result.evaluate((element) => getComputedStyle(element).color);
  const usual = await color();
  await spinner.page.emulateMedia({ forcedColors: 'active', colorScheme: 'dark' });
  expect(await color()).toBe(usual);
  await spinner.close();
});

test('releasing the key that started a spin doesn’t hide the result, and Enter spins again', async () => {
  const spinner = await spinners.open({ lists: [list(1, pupils, { repeatSelection: false })] });
  const { frame, page } = spinner;
  const seen = new Set<string>();
  await frame.locator('#spinnerCircleInner').focus();
  for (const _ of pupils) {
    await page.keyboard.down('Enter');
    const result = frame.locator('#cirDivTxtPWA');
    await expect.poll(async () => (await result.count()) > 0 && !seen.has((await result.textContent())!)).toBe(true);
    await page.keyboard.up('Enter');
    seen.add((await result.textContent())!);
  }
  // The keyboard's mark is seen around the result.
  expect(await frame.locator('#chart').evaluate((chart) => getComputedStyle(chart).outlineStyle)).toBe('solid');
  // Each came up once.
  expect([...seen].sort()).toEqual(pupils);
  await spinner.press('Shift');
  await frame.locator('#cirDivTxtPWA').waitFor({ state: 'detached' });
  await spinner.close();
});

test('without repeats, no pupil is picked twice, even after switching lists', async () => {
  const spinner = await spinners.open({
    lists: [list(1, pupils, { repeatSelection: false }), list(2, ['one', 'two'])],
  });
  const { frame } = spinner;
  const choose = async (name: string, slices: number) => {
    await frame.locator('#SpinnerListButton').click();
    await frame.getByRole('button', { name, exact: true }).last().click();
    await expect.poll(() => frame.locator('[id^=spinner-g-slice]').count()).toBe(slices);
  };
  const seen = new Set<string>();
  for (const _ of pupils) {
    await frame.locator('#spinnerCircleInner').press('Enter');
    const result = frame.locator('#cirDivTxtPWA');
    seen.add((await result.textContent())!);
    await choose('List 2', 2);
    await choose('List 1', pupils.length);
  }
  expect([...seen].sort()).toEqual(pupils);
  await spinner.close();
});

test('resizing the window doesn’t affect a spin, and switching lists ends it and hides its result', async () => {
  const spinner = await spinners.open({
    lists: [list(1, pupils, { spinDuration: 4.5 }), list(2, ['one', 'two'])],
  });
  const { frame, page } = spinner;
  const spin = () => frame.locator('#spinnerCircleInner').press('Enter');
  await spin();
  await page.setViewportSize({ width: 900, height: 600 });
  expect(pupils).toContain(await frame.locator('#cirDivTxtPWA').textContent());

  const choose = async (name: string, slices: number) => {
    await frame.locator('#SpinnerListButton').click();
    await frame.getByRole('button', { name, exact: true }).click();
    await expect.poll(() => frame.locator('[id^=spinner-g-slice]').count()).toBe(slices);
    expect(await frame.locator('.chartholder-spinning, #cirDivTxtPWA').count()).toBe(0);
  };
  await choose('List 2', 2);
  await choose('List 1', pupils.length);
  await page.mouse.move(5, 5);
  await spin();
  await choose('List 2', 2);
  await spin();
  expect(['one', 'two']).toContain(await frame.locator('#cirDivTxtPWA').textContent());
  await spinner.close();
});

test('the labels of the first wheel have the right size for the loaded font', async () => {
  const spinner = await spinners.open({
    width: 500,
    height: 478,
    lists: [list(1, ['South America', 'North America'])],
  });
  const { frame, page } = spinner;
  const sizes = () =>
    frame.locator('.textPath').evaluateAll((labels) => labels.map((label) => label.getAttribute('font-size')));
  await frame.evaluate(async () => {
    await document.fonts.ready;
  });
  const first = await sizes();
  await page.setViewportSize({ width: 700, height: 700 });
  await expect.poll(sizes).not.toEqual(first);
  await page.setViewportSize({ width: 500, height: 478 });
  await expect.poll(sizes).toEqual(first);
  await spinner.close();
});

test('an English question on an Arabic wheel ends in its question mark', async () => {
  const { frame } = await spinners.open({ lists: [list(1, ['Where?', 'أين؟'])], query: '?locale=ar' });
  const [english, arabic] = await frame.locator('.textPath').evaluateAll((labels) =>
    labels.map((label) => {
      const { x: first } = (label as SVGTextElement).getStartPositionOfChar(0);
      const { x: last } = (label as SVGTextElement).getStartPositionOfChar(label.textContent!.length - 1);
      return last > first;
    }),
  );
  expect([english, arabic]).toEqual([true, false]);
});

test('no part of a two-line label remains after switching lists', async () => {
  const lists = [list(1, ['Hippopotamus Hippopotamus', ...pupils]), list(2, ['Nina', ...pupils])];
  const spinner = await spinners.open({ width: 500, height: 478, lists });
  const { frame } = spinner;
  const label = frame.locator('#spin-dial-text0');
  await expect.poll(() => label.locator('tspan').allTextContents()).toEqual(['Hippopotamus', ' ', 'Hippopotamus']);
  await frame.locator('#SpinnerListButton').click();
  await frame.locator('.spinnerListRow').nth(1).click();
  await expect.poll(() => frame.locator('#spin-dial-text1').textContent()).toBe('Ada');
  await expect.poll(() => label.textContent()).toBe('Nina');
  await spinner.close();
});

test('long names don’t cover the middle of the wheel, and a tall window shows the whole wheel', async () => {
  const names = ['Maximiliana Katharina', 'Constantin Alexander Maria von Hohenstein', 'Donaudampfschifffahrt'];
  const lists = [list(1, [...names, ...pupils], { displaySelection: false })];
  const spinner = await spinners.open({ width: 500, height: 478, lists });
  const { frame, page } = spinner;
  const clearOfHub = () =>
    frame.evaluate(() => {
      const hub = document.querySelector<SVGCircleElement>('#spinnerCircleOuter')!.r.baseVal.value;
      return [...document.querySelectorAll<SVGTextElement>('.textPath')].every((label) => {
        label.style.fontWeight = '700';
        return label.getBBox().x > hub;
      });
    });
  await expect.poll(clearOfHub).toBe(true);
  await page.setViewportSize({ width: 1200, height: 1400 });
  await expect.poll(clearOfHub).toBe(true);
  expect((await frame.locator('#chartCircleOuter').boundingBox())!.y).toBeGreaterThan(5);
  await spinner.close();
});

test('in a small window, the wheel, the bar and the menu of lists are fully visible', async () => {
  const lists = [1, 2, 3, 4].map((id) => list(id, pupils));
  const spinner = await spinners.open({ width: 250, height: 300, lists });
  const { frame } = spinner;
  const boxOf = async (selector: string) => (await frame.locator(selector).boundingBox())!;
  const [wheel, pointer] = [await boxOf('#chartCircleOuter'), await boxOf('#spinner-right-arrow')];
  const [bar, settings] = [await boxOf('.control-bar'), await boxOf('#settings-drawer-icon')];
  expect(Math.min(wheel.x, wheel.y)).toBeGreaterThanOrEqual(0);
  expect(pointer.x + pointer.width).toBeLessThanOrEqual(250);
  expect(wheel.y + wheel.height).toBeLessThanOrEqual(bar.y);
  expect(settings.x + settings.width).toBeLessThanOrEqual(bar.x + bar.width);
  await spinner.page.setViewportSize({ width: 250, height: 218 });
  await frame.locator('#SpinnerListButton').click();
  expect((await boxOf('#spinnerList-popover')).y).toBeGreaterThanOrEqual(0);
  await spinner.close();

  // On a phone, a long name leaves room for the buttons.
  const long = { ...list(1, pupils), list_name: 'Mathematics with class 7b on Monday' };
  const phone = await spinners.open({ width: 390, height: 700, lists: [long] });
  const last = (await phone.frame.locator('#settings-drawer-icon').boundingBox())!;
  expect(last.x + last.width).toBeLessThanOrEqual(390);
  await phone.close();
});

test('a celebration ends after its time or at a click', async () => {
  const celebration = { fileName: 'confetti', displayName: 'Confetti' };
  // The sound lasts as long as the spin.
  const settings = { celebration, sound: { fileName: 'drums' }, spinDuration: 4 };
  const spinner = await spinners.open({ lists: [list(1, pupils, settings)] });
  const { frame } = spinner;
  const layer = frame.locator('#celebration-pwa-screen');
  await frame.locator('#spinnerCircleInner').press('Enter');
  await layer.locator('canvas').waitFor();
  await frame.getByText(/animation appearing on screen/).waitFor({ state: 'attached' });
  await layer.waitFor({ state: 'detached' });
  await frame.locator('#spinnerCircleInner').press('Enter');
  await layer.click();
  expect(await layer.count()).toBe(0);
  await spinner.close();
});

test.each([
  ['a long word in one line', 'Donaudampfschifffahrtsgesellsc', 1],
  ['a double name in two', 'Maximilian-Hohenstaufenberg', 2],
])('the chosen name never breaks inside a word: %s', async (_, name, lines) => {
  const spinner = await spinners.open({ lists: [list(1, [name, name], { spinDuration: 1.5 })] });
  const { frame } = spinner;
  await frame.locator('#spinnerCircleInner').press('Enter');
  const result = frame.locator('#cirDivTxtPWA');
  await result.waitFor();
  const drawnLines = await result.evaluate((element) => {
    const text = document.createRange();
    text.selectNodeContents(element);
    return new Set([...text.getClientRects()].map(({ top }) => Math.round(top))).size;
  });
  expect(drawnLines).toBe(lines);
  await spinner.close();
});

test('fireworks don’t cover the name of the result', async () => {
  const celebration = { fileName: 'fireworks', displayName: 'Fireworks' };
  const spinner = await spinners.open({ lists: [list(1, pupils, { celebration, spinDuration: 6 })] });
  const { frame } = spinner;
  // From the first frame on: a busy machine may show only a few.
  const drawn = frame.evaluate(async () => {
    const find = () => document.querySelector<HTMLCanvasElement>('#celebration-pwa-screen canvas');
    while (!find()) await new Promise(requestAnimationFrame);
    const canvas = find()!;
    const name = document.querySelector('#cirDivTxtPWA')!.getBoundingClientRect();
    const [scaleX, scaleY] = [canvas.width / innerWidth, canvas.height / innerHeight];
    const context = canvas.getContext('2d')!;
    const hasInk = (x: number, y: number, width: number, height: number) =>
      context.getImageData(x * scaleX, y * scaleY, width * scaleX, height * scaleY).data.some((value) => value > 0);
    const drawn = { anywhere: false, overName: false };
    while (canvas.isConnected) {
      drawn.anywhere ||= hasInk(0, 0, innerWidth, innerHeight);
      drawn.overName ||= hasInk(name.x, name.y, name.width, name.height);
      await new Promise(requestAnimationFrame);
    }
    return drawn;
  });
  await frame.locator('#spinnerCircleInner').press('Enter');
  expect(await drawn).toEqual({ anywhere: true, overName: false });
  await spinner.close();
});
