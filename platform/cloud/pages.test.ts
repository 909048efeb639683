import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Client } from './client.fixture.ts';
import { type Cloud, startCloud } from './index.ts';

let cloud: Cloud;
let browser: Browser;

beforeAll(async () => {
  const args = ['--no-first-run', '--disable-background-networking', '--disable-component-update', '--disable-sync'];
  const executablePath = process.env.TESSARO_BROWSER;
  [cloud, browser] = await Promise.all([startCloud(), chromium.launch({ executablePath, args })]);
}, 60_000);

afterAll(async () => {
  await browser?.close();
  await cloud?.stop();
});

test('the whiteboard opens the kept board, and saves it before its window closes', async () => {
  const page = await browser.newPage();
  // The desktop suite stands outside the page; this records what the page asks of it.
  await page.addInitScript(() => {
    const calls: unknown[][] = [];
    const kept = new TextEncoder().encode('{"version":1,"strokes":[{"color":"#cb2a2a","points":[[5,5],[90,90]]}]}');
    const answers: Record<string, unknown> = {
      getFullscreenStatus: true,
      getNetworkStatus: true,
      readWhiteboardFile: { success: true, data: kept, filename: 'whiteboard' },
      readProjectCode: { success: true, projectCode: 'LEAF42' },
      saveWhiteboardFile: { success: true },
    };
    const record = (name: string) => (first: unknown, second?: Uint8Array) => {
      calls.push(second ? [name, first, JSON.parse(new TextDecoder().decode(second)).strokes.length] : [name, first]);
      return Promise.resolve(answers[name]);
    };
    Object.assign(window, { calls, deskhost: new Proxy({}, { get: (_, name) => record(String(name)) }) });
  });
  await page.goto(new Client(cloud).entry.ZT_SINGLE_PLAYER_URL);
  await expect.poll(() => page.getByLabel('Project code').inputValue()).toBe('LEAF42');
  expect(await page.getByRole('button', { name: 'Full screen' }).getAttribute('aria-pressed')).toBe('true');

  await page.mouse.move(300, 300);
  await page.mouse.down();
  await page.mouse.move(400, 400, { steps: 5 });
  await page.mouse.up();
  const calls = await page.evaluate(async () => {
    const { calls } = window as unknown as { calls: [string, unknown][] };
    const listen = calls.find(([name]) => name === 'useWhiteboardCloseListener')?.[1] as (
      text: string,
    ) => Promise<void>;
    calls.length = 0;
    await listen(JSON.stringify({ message: 'zt-whiteboard-close', type: 'window_close', closeReason: 'user_close' }));
    return calls;
  });
  expect(calls).toEqual([
    ['whiteboardCloseReceived', undefined],
    ['saveWhiteboardFile', 'whiteboard', 2],
    ['allowWhiteboardWindowClose', true],
  ]);
}, 60_000);

test('whoever draws before the kept board is there loses none of it', async () => {
  const page = await browser.newPage();
  await page.addInitScript(() => {
    const file = { success: true, data: new TextEncoder().encode('{"strokes":[{"color":"red","points":[[5,5]]}]}') };
    const deskhost = {
      useWhiteboardCloseListener: () => {},
      getFullscreenStatus: async () => false,
      // The suite is busy, and takes up one question after the other.
      readWhiteboardFile: () => new Promise((resolve) => setTimeout(() => resolve({ ...file }), 2000)),
      saveWhiteboardFile: async (_: string, data: Uint8Array<ArrayBuffer>) => Object.assign(file, { data }),
      readProjectCode: async () => ({ success: false }),
      getNetworkStatus: async () => false,
    };
    Object.assign(window, { deskhost, file });
  });
  await page.goto(new Client(cloud).entry.ZT_SINGLE_PLAYER_URL);
  await page.mouse.click(300, 300);
  await page.getByText('Offline').waitFor();
  await page.mouse.click(350, 300);
  await page.getByText('Saved', { exact: true }).waitFor();
  const text = await page.evaluate(() =>
    new TextDecoder().decode((window as unknown as { file: { data: Uint8Array } }).file.data),
  );
  expect(JSON.parse(text).strokes.map(({ color }: { color: string }) => color)).toEqual(['red', '#242424', '#242424']);
}, 60_000);

test.each([
  ['de-AT', 'ltr', 'Anmelden', 'Konto erstellen'],
  ['ar', 'rtl', 'تسجيل الدخول', 'إنشاء حساب'],
  ['fi', 'ltr', 'Sign in', 'Create an account'],
])(
  'the way in speaks to a browser in %s',
  async (locale, direction, title, next) => {
    const context = await browser.newContext({ locale });
    const page = await context.newPage();
    await page.goto(new Client(cloud).authorizeAddress);
    await page.getByRole('heading', { name: title }).waitFor();
    expect(await page.locator('html').getAttribute('dir')).toBe(direction);
    await page.getByRole('link', { name: next }).click();
    await page.getByRole('heading', { name: next }).waitFor();
    await context.close();
  },
  60_000,
);

// The last one: the browser then asks whether to open the app, and takes no other input.
test('a teacher is chosen by keyboard alone, and the browser hands the answer to the app', async () => {
  const page = await browser.newPage();
  await page.goto(new Client(cloud).authorizeAddress);
  await page.getByRole('button', { name: cloud.users[1]!.displayName }).focus();
  const [address] = await Promise.all([addressOfApp(page), page.keyboard.press('Enter')]);
  expect(address.searchParams.get('region')).toBe('eu-central-1');
  await page.getByRole('heading', { name: 'You’re signed in' }).waitFor();
}, 60_000);

/** Where the browser is sent when it leaves for an app. */
async function addressOfApp(page: Page): Promise<URL> {
  const request = await page.waitForEvent('requestfailed', (failed) => failed.url().startsWith('vad.'));
  return new URL(request.url());
}

test('the whiteboard speaks the language of the browser, in its answers too', async () => {
  const page = await browser.newPage({ locale: 'ar-EG' });
  await page.goto(new Client(cloud).entry.ZT_SINGLE_PLAYER_URL);
  expect(await page.locator('html').getAttribute('dir')).toBe('rtl');
  await page.mouse.click(300, 300);
  await page.getByText('تم الحفظ', { exact: true }).waitFor();
  await page.getByRole('button', { name: 'سبورة جديدة' }).click();
  await page.getByRole('status').getByText('سبورة جديدة').waitFor();
  await page.close();
}, 60_000);
