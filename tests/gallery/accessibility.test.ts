import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBarriers } from '../accessibility.fixture.ts';
import { type Gallery, startGallery } from './gallery.fixture.ts';

/** Violations that follow from the specified colours and roles: the rule, the elements that break it, and the reason. */
const EXCEPTIONS = [
  {
    rule: 'color-contrast',
    elements: '[class*="disabled" i], [class*="disabled" i] *, :has(> [aria-disabled="true"]) *',
    reason: 'What is disabled is greyed, its label and legend too.',
  },
  {
    rule: 'label-content-name-mismatch',
    elements: '#tooltip [aria-label]',
    reason: 'A tooltip names its element after its own text.',
  },
  {
    rule: 'nested-interactive',
    elements: '.TavloMenuItem-checkable, .TavloMenuItem-deletable',
    reason: 'An option can hold a checkbox or a delete button; the option itself acts for the keyboard.',
  },
  {
    rule: 'role-img-alt',
    elements: '.TavloTitle-tooltip-iconContainer-disabled',
    reason: 'The icon of a disabled explanation has nothing to say.',
  },
];

let gallery: Gallery;
beforeAll(async () => {
  gallery = await startGallery();
});
afterAll(() => gallery?.close());

const seriousFindings = (page: Page | Frame, scope?: string) => findBarriers(page, scope, EXCEPTIONS);

test.each(['ltr', 'rtl'] as const)('the whole gallery has no accessibility problems (%s)', async (dir) => {
  expect(await seriousFindings(await gallery.open(dir))).toEqual([]);
});

test.each(['transactional', 'destructive', 'warning', 'announcement', 'error', 'informational', 'feedback'])(
  'the %s dialog has no accessibility problems',
  async (name) => {
    const page = await gallery.open('ltr', { only: 'modal' });
    await page.getByRole('button', { name, exact: true }).click();
    await page.locator('[aria-modal="true"]').waitFor();
    expect(await seriousFindings(page, '[aria-modal="true"]')).toEqual([]);
  },
);

test.each([
  ['launch-button-select', '#select-rounds'],
  ['menu', '#menu-single'],
  ['menu', '#menu-checkable'],
  ['menu', '#menu-deletable'],
  ['input-select', '#SelectLaunchButton-zone-groups'],
  ['input-select', '#SelectLaunchButton-zone-blank'],
  ['input-select', '#SelectLaunchButton-zones-chosen'],
])('%s: the open list of %s has no accessibility problems', async (only, opener) => {
  const page = await gallery.open('ltr', { only });
  await page.click(opener);
  await page.locator('.TavloPopper-root').waitFor();
  expect(await seriousFindings(page, '.TavloPopper-root')).toEqual([]);
});

test.each(['ltr', 'rtl'] as const)('the portal has no accessibility problems (%s)', async (dir) => {
  const page = await gallery.open(dir, { path: 'portal/index.html' });
  const windows = () => page.frames().filter((frame) => frame.parentFrame());
  await expect.poll(() => windows().length).toBeGreaterThan(10);
  const findings = await Promise.all(
    windows().map(async (window) => {
      await window.locator('#root > *').first().waitFor();
      return seriousFindings(window);
    }),
  );
  expect(findings.flat()).toEqual([]);
});
