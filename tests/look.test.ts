import { test } from 'vitest';
import { CloudStage } from './cloud.fixture.ts';
import { frameAt, newUserData, signInBefore } from './suite.fixture.ts';
const stage = new CloudStage();
const platform = process.env.AS ?? 'win32';
const lang = process.env.LANGS ?? 'en';
test('look', async () => {
  const userData = newUserData(); signInBefore(userData);
  const { screen, end } = await stage.start([`--as=${platform}`, `--languages=${lang}`], userData);
  const pause = (ms: number) => new Promise((r) => setTimeout(r, ms));
  const shot = (n: string) => screen.screenshot({ path: `/tmp/look/an-${platform}-${lang}-${n}.png` });
  screen.on('console', (m) => { if (m.type() === 'error') console.log('page:', m.text().slice(0, 300)); });
  try {
    const menu = await frameAt(screen, 'index.html#/');
    await menu.locator('.MenuContainer.interactive').waitFor();
    await pause(2500);
    await menu.locator('#AppAnnotate').click();
    const t0 = Date.now();
    const page = await frameAt(screen, '#/annotate');
    await page.locator('#button-pen').waitFor();
    console.log('bar after', Date.now() - t0);
    await pause(500);
    await screen.mouse.move(300, 200); await screen.mouse.down(); await screen.mouse.move(600, 400, { steps: 12 }); await screen.mouse.move(900, 250, { steps: 12 }); await screen.mouse.up();
    await shot('1-drawn');
    await page.locator('#button-pen').click(); await pause(300); await shot('2-sizes');
    await page.locator('#button-highlight').click();
    await page.locator('#button-highlight-color-two').click(); await pause(300); await shot('3-palette');
    await page.locator('[id$="option-spectrum"]').click(); await pause(300); await shot('4-spectrum');
    await screen.keyboard.press('Escape'); await screen.keyboard.press('Escape');
    await page.locator('#button-eraser').click(); await pause(200); await shot('5-eraser');
    await page.locator('#button-close').click(); await pause(600); await shot('6-confirm');
    await page.locator('.AnnotateConfirm-modalFooter-button-save').click();
    await page.locator('.ScreenshotCropArea img').waitFor(); await pause(800); await shot('7-crop');
  } catch (e) { await shot('error'); throw e; } finally { await end(); }
}, 90000);
