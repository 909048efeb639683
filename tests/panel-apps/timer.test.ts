import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { PanelStage } from './panel.fixture.ts';

let panel: PanelStage;
beforeAll(async () => {
  panel = await PanelStage.open();
});
afterAll(() => panel?.close());
beforeEach(() => panel.unpack());

const known = (id: string) => panel.page.getByLabel(`Timer ${id} as the assistant knows it`);

test('each window counts for itself, whatever happens to the others', async () => {
  await panel.page.getByLabel('System version').selectOption('34');
  const first = await panel.start('Timer');
  await first.locator('#play-icon-button').click();
  const second = await panel.add('Timer', '1', '2');
  await second.locator('#controlbar-edit').click();
  const editor = panel.window('Timer', 'E2');
  await editor.locator('#Stopwatch').click();
  await second.locator('#play-icon-button').click();
  // Starting the Timer closes its settings window.
  await expect.poll(() => panel.openWindows('Timer')).toEqual(['1', '2']);
  const third = await panel.add('Timer', '2', '3');
  const statistics = panel.page.getByRole('list', { name: 'Usage statistics' });
  await expect.poll(() => statistics.innerText()).toMatch(/Additional Timer Open\s*\{.*"Source":"Panel"/);
  await third.locator('#controlbar-edit').click();
  await panel.window('Timer', 'E3').locator('#Clock').click();
  await panel.window('Timer', 'E3').locator('#close-edit-mode').click();
  await panel.add('Timer', '1', '4');
  await expect.poll(() => first.locator('#controlbar-add').isDisabled()).toBe(true);

  await panel.frame('Timer', '3').evaluate(() => location.reload());
  await third.locator('#controlbar-close').click();
  await expect.poll(() => panel.openWindows('Timer')).toEqual(['1', '2', '4']);
  await expect.poll(() => first.locator('#controlbar-add').isEnabled()).toBe(true);
  expect(await first.locator('#pause-icon-button').count()).toBe(1);
  expect(await second.locator('#pause-icon-button').count()).toBe(1);
});

test('a settings window that fails to open leaves no window deaf', async () => {
  const first = await panel.start('Timer');
  await panel.add('Timer', '1', '2');
  await panel.page.getByLabel('No memory for windows').check();
  await first.locator('#controlbar-edit').click();
  await panel.page.getByLabel('No memory for windows').uncheck();
  await panel.window('Timer', '2').locator('#controlbar-edit').click();
  await panel.window('Timer', 'E2').locator('#close-edit-mode').waitFor();
});

test('the voice assistant starts and stops a countdown, and hears of the seconds that are left', async () => {
  await panel.page.getByLabel('List or seconds').fill('90');
  await panel.page.getByRole('button', { name: 'Start Timer' }).click();
  const window = panel.window('Timer', '1');
  await window.locator('#pause-icon-button').waitFor();
  await expect.poll(() => known('1').innerText()).toContain('"initialValueInSeconds":90');
  await panel.page.waitForTimeout(2100);
  await known('1').getByRole('button', { name: 'Stop' }).click();
  await expect.poll(() => known('1').innerText()).toMatch(/"remainingTimeInSeconds":8\d.*"PAUSED"/s);
  await known('1').getByRole('button', { name: 'Reset' }).click();
  await expect.poll(() => known('1').innerText()).toMatch(/"remainingTimeInSeconds":0.*"status":""/s);
});

test('a countdown runs on while another teacher signs in, and the voice assistant knows it', async () => {
  await panel.signIn('Anna Berg');
  const window = await panel.start('Timer');
  await window.locator('#play-icon-button').click();
  await expect.poll(() => known('1').innerText()).toContain('RUNNING');
  await panel.signIn('Omar Haddad');
  await expect.poll(() => panel.preference('omar', 'Timer')).toBeDefined();
  await panel.page.waitForTimeout(500);
  expect(await window.locator('#pause-icon-button').count()).toBe(1);
  expect(await known('1').innerText()).toContain('RUNNING');
});

test('a minimised window keeps its title and counts on', async () => {
  const window = await panel.start('Timer');
  await window.locator('#play-icon-button').click();
  await window.locator('#controlbar-visibility').click();
  await window.locator('#minimize').click();
  expect(await window.locator('#control-titleText').inputValue()).toBe('timer_1');
  await window.locator('#controlbar-title').click();
  await window.locator('#control-titleText').fill('Group work');
  await window.locator('#control-titleText').press('Enter');
  await window.locator('#controlbar-visible-eye').click();
  await expect.poll(() => window.locator('#pause-icon-button').isVisible()).toBe(true);
  const focused = () => panel.frame('Timer', '1').evaluate(() => document.activeElement?.id);
  await expect.poll(focused).toBe('controlbar-visibility');
  await window.locator('#controlbar-visibility').click();
  await window.locator('#minimize').click();
  expect(await window.locator('#control-titleText').inputValue()).toBe('Group work');
});
