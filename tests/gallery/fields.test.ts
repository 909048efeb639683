import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type Gallery, startGallery } from './gallery.fixture.ts';

let gallery: Gallery;
let page: Page;
beforeAll(async () => {
  gallery = await startGallery();
});
afterAll(() => gallery?.close());

const box = async (selector: string) => {
  const found = await page.locator(selector).first().boundingBox();
  if (!found) throw new Error(`${selector} is not drawn`);
  return found;
};

async function tabTo(selector: string) {
  await page.locator(selector).focus();
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Tab');
}

describe.each(['ltr', 'rtl'] as const)('%s', (dir) => {
  /** A page with these sections alone, new for each test. */
  const withPage = (only: string) =>
    beforeEach(async () => {
      page = await gallery.open(dir, { only });
      return () => page.close();
    });

  describe('tooltip', () => {
    withPage('tooltip');
    const tooltip = '.TavloTooltip-root .MuiTooltip-tooltip';

    test.each(['top-start', 'bottom-end', 'left-start', 'right-end', 'left', 'top'])(
      'at %s, it is on the correct side of its anchor, and its arrow points to the middle',
      async (placement) => {
        const anchor = `[data-placement="${placement}"]`;
        await page.hover(anchor);
        await page.locator(tooltip).waitFor();
        const [tip, target, arrow] = [await box(tooltip), await box(anchor), await box('.MuiTooltip-arrow')];
        const vertical = /top|bottom/.test(placement);
        const middle = vertical ? target.x + target.width / 2 : target.y + target.height / 2;
        const points = vertical ? arrow.x + arrow.width / 2 : arrow.y + arrow.height / 2;
        expect(Math.abs(points - middle)).toBeLessThan(2);
        const isLeft = tip.x + tip.width / 2 < target.x + target.width / 2;
        if (!vertical) expect(isLeft).toBe(placement.startsWith('left') === (dir === 'ltr'));
        else expect(tip.y < target.y).toBe(placement.startsWith('top'));
      },
    );

    test('it opens on keyboard focus too, and keeps a distance from the edges', async () => {
      await page.setViewportSize({ width: 700, height: 900 });
      await tabTo('#tooltip-info');
      const large = `${tooltip}.TavloTooltip-large`;
      await page.locator(large).waitFor();
      const tip = await box(large);
      expect(tip.width).toBeLessThanOrEqual(300);
      expect(tip.x).toBeGreaterThanOrEqual(24);
      expect(tip.x + tip.width).toBeLessThanOrEqual(700 - 24);
      await page.keyboard.press('Escape');
      await page.locator(large).waitFor({ state: 'detached' });
    });

    test('a tooltip that opens on click stays until a click elsewhere', async () => {
      await page.hover('#tooltip-click');
      await page.waitForTimeout(200);
      expect(await page.locator(tooltip).count()).toBe(0);
      await page.click('#tooltip-click');
      await page.click('#tooltip-click');
      await page.locator(tooltip).waitFor();
      await page.mouse.click(2, 400);
      await page.locator(tooltip).waitFor({ state: 'detached' });
    });

    test('the icon for an explanation follows the last word of a wrapped text', async () => {
      const root = page.locator('#text-tooltip');
      const wraps = () => root.evaluate((row) => row.classList.contains('TavloTextTooltip-multipleLine'));
      expect(await wraps()).toBe(false);
      await root.evaluate((row) => {
        row.style.width = '60px';
      });
      await page.setViewportSize({ width: 1200, height: 900 });
      await expect.poll(wraps).toBe(true);
      expect(await root.locator('.TavloTypography-root .TavloTitle-tooltip-iconContainer').count()).toBe(1);
    });

    test('on a tablet, a tap opens it below its anchor', async () => {
      const tablet = await page
        .context()
        .browser()!
        .newContext({
          userAgent: 'Mozilla/5.0 (iPad; CPU OS 17_0 like Mac OS X)',
          viewport: { width: 800, height: 900 },
          hasTouch: true,
        });
      const address = page.url();
      await page.close();
      page = await tablet.newPage();
      await page.goto(address);
      await page.tap('#tooltip-info');
      await page.locator(tooltip).waitFor();
      const [tip, target] = [await box(tooltip), await box('#tooltip-info')];
      expect(tip.y).toBeGreaterThan(target.y);
      expect(tip.width).toBeLessThanOrEqual(800 - 48);
      await page.touchscreen.tap(2, 400);
      await page.locator(tooltip).waitFor({ state: 'detached' });
      await tablet.close();
    });
  });

  describe('upload', () => {
    withPage('upload');
    const area = '#upload-live .TavloUpload';
    const list = { name: 'class.csv', mimeType: 'text/csv', buffer: Buffer.from('Ada') };
    const status = () => page.locator(area).getAttribute('class');

    const drop = (names: string[]) =>
      page.locator(area).evaluate((target, names) => {
        const dataTransfer = new DataTransfer();
        for (const name of names) dataTransfer.items.add(new File(['Ada'], name, { type: 'text/csv' }));
        for (const type of ['dragover', 'drop']) {
          target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
        }
      }, names);

    test('"Browse" opens the file picker by click and Enter, and the chosen list can be removed again', async () => {
      const browse = page.locator(`${area} .TavloLink`);
      for (const open of [() => browse.click(), () => browse.press('Enter')]) {
        const [picker] = await Promise.all([page.waitForEvent('filechooser'), open()]);
        await picker.setFiles(list);
        await page.getByText('class.csv', { exact: true }).waitFor();
        await page.locator(`${area} button`).press('Enter');
        await browse.waitFor();
      }
    });

    test('a file of a wrong type and two files at once are refused, and the next valid list is accepted', async () => {
      await page.locator(`${area} input`).setInputFiles({ ...list, name: 'photo.png', mimeType: 'image/png' });
      await page.getByText('photo.png is no list').waitFor();
      await drop(['one.csv', 'two.csv']);
      await page.getByText('Too many files').waitFor();
      expect(await status()).toContain('TavloUpload-error');
      await drop(['one.csv']);
      await drop(['while-busy.csv']);
      await page.getByText('one.csv', { exact: true }).waitFor();
    });

    test('a drop without a file does nothing', async () => {
      await drop([]);
      expect(await status()).toMatch(/TavloUpload-init\b(?!.*TavloUpload-active)/);
    });
  });

  describe('keyboard focus', () => {
    withPage('checkbox,input,radio');

    test('a text field shows keyboard focus and pointer focus differently', async () => {
      const border = () =>
        page
          .locator('.TavloInput-root:has(#input-empty) .MuiOutlinedInput-notchedOutline')
          .evaluate((frame) => `${getComputedStyle(frame).borderTopWidth} ${getComputedStyle(frame).borderTopColor}`);
      expect(await border()).toBe('1px rgb(132, 132, 132)');
      await page.click('#input-empty');
      expect(await border()).toBe('1px rgb(125, 63, 152)');
      await tabTo('#input-empty');
      expect(await border()).toBe('2px rgb(21, 115, 212)');
      await tabTo('#input-success');
      // The ring stands out at the top and the sides, and ends where the field ends.
      const [ring, field] = [await box('#TavloInput-input-success'), await box('.TavloInput-root:has(#input-success)')];
      expect([field.x - ring.x, field.y - ring.y, ring.height]).toEqual([2, 4, 59]);
      await page.click('#input-success');
      expect(await page.locator('#TavloInput-input-success').count()).toBe(0);
    });

    test("on a dark background, focus doesn't move the text, and success and error keep their colours", async () => {
      const fields = page.locator('.TavloInput-dark:has(:enabled)');
      const look = (at: number) =>
        fields.nth(at).evaluate((field) => {
          const text = field.querySelector('input, textarea:not([aria-hidden])')!;
          const { x, y } = text.getBoundingClientRect();
          const { paddingLeft, paddingTop } = getComputedStyle(text);
          const { borderColor } = getComputedStyle(field.querySelector('.MuiFilledInput-root')!);
          return {
            text: [x + Number.parseFloat(paddingLeft), y + scrollY + Number.parseFloat(paddingTop)],
            height: field.getBoundingClientRect().height,
            status: field.matches('.TavloInput-success, .TavloInput-error') && borderColor,
          };
        });
      for (let at = 0; at < (await fields.count()); at++) {
        const atRest = await look(at);
        const text = fields.nth(at).locator('input, textarea:not([aria-hidden])');
        await text.click();
        expect(await look(at)).toEqual(atRest);
        await text.blur();
        await text.focus();
        expect(await look(at)).toEqual(atRest);
        await text.blur();
      }
    });

    test("a click on a button in a text field doesn't count as a click on the text", async () => {
      await page.click('.TavloInput-root:has(#input-password) [role=button]');
      await page.keyboard.press('Shift+Tab');
      const field = page.locator('.TavloInput-root:has(#input-password) .MuiTextField-root');
      expect(await field.getAttribute('class')).toMatch(/TavloInput-hasFocus(?!.*TavloInput-clickFocus)/);
      await page.keyboard.press('Tab');
      await page.click('.TavloInput-root:has(#input-icon) .icon-edit-fill');
      await tabTo('#input-icon');
      const withIcon = page.locator('.TavloInput-root:has(#input-icon) .MuiTextField-root');
      expect(await withIcon.getAttribute('class')).not.toContain('TavloInput-clickFocus');
    });

    test.each([
      ['#checkbox-label', 'label:has(#checkbox-label)'],
      ['#radio [name=face-column][value=digital]', 'label:has([name=face-column])'],
    ])("%s and its label share one focus ring, which a click doesn't show", async (control, label) => {
      const ring = () =>
        page
          .locator(label)
          .first()
          .evaluate((element) => element.classList.contains('TavloLabeledBox-focusVisible'));
      await page.locator(label).first().click();
      expect(await ring()).toBe(false);
      await tabTo(control);
      await expect.poll(ring).toBe(true);
      await page.keyboard.press('Tab');
      await expect.poll(ring).toBe(false);
    });
  });
});

test.each([
  [400, 'TavloFooter-mobile'],
  [500, 'TavloFooter-tablet'],
  [800, undefined],
])('at %i px the footer is %s', async (width, name) => {
  const narrow = await gallery.open('ltr', { only: 'footer', width });
  const names = await narrow.locator('.TavloFooter-root').evaluate((footer) => [...footer.classList]);
  expect(names.find((own) => /mobile|tablet/.test(own))).toBe(name);
  await narrow.close();
});
