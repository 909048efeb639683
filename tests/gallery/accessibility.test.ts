import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import type { AxeResults, RunOptions } from 'axe-core';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Gallery, startGallery } from './gallery.fixture.ts';

/** What the fixed looks and roles of the kit bring with them: a rule, the elements, and why they stay. */
const EXCEPTIONS: { rule: string; element: RegExp; reason: string }[] = [];

let gallery: Gallery;
let axe: string;
beforeAll(async () => {
  axe = await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');
  gallery = await startGallery();
});
afterAll(() => gallery?.close());

async function seriousFindings(page: Page, scope = 'body'): Promise<string[]> {
  await page.evaluate(axe);
  const { violations } = await page.evaluate(async (within) => {
    const { axe } = window as unknown as { axe: { run(scope: string, options: RunOptions): Promise<AxeResults> } };
    return axe.run(within, { resultTypes: ['violations'] });
  }, scope);
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => ({ id, html })))
    .filter(({ id, html }) => !EXCEPTIONS.some(({ rule, element }) => rule === id && element.test(html)))
    .map(({ id, html }) => `${id}: ${html}`);
}

test.each(['ltr', 'rtl'] as const)('the whole gallery, %s', async (dir) => {
  expect(await seriousFindings(await gallery.open(dir))).toEqual([]);
});

test.each(['transactional', 'destructive', 'warning', 'announcement', 'error', 'informational', 'feedback'])(
  'the %s dialog',
  async (name) => {
    const page = await gallery.open('ltr');
    await page.getByRole('button', { name, exact: true }).click();
    await page.locator('[aria-modal="true"]').waitFor();
    expect(await seriousFindings(page, '[aria-modal="true"]')).toEqual([]);
  },
);
