// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { FormatterProvider } from '#i18n';
import { TavloFooter } from './footer.tsx';

/**
 * One mock serves all the tests. `mockClear` after each test resets the recorded calls but keeps
 * the null result.
 */
const open = vi.spyOn(window, 'open').mockReturnValue(null);

afterEach(() => {
  cleanup();
  open.mockClear();
  // Needed after the test with fake timers, which would otherwise leave them in place for later
  // tests.
  vi.useRealTimers();
});

const link = (name: string) => screen.getByRole('link', { name: `${name} (opens in new page)` });
const group = (name: string) => screen.getByRole('button', { name });
/**
 * Queries by role skip hidden elements, so the groups have to be opened before a test can find the
 * links in them.
 */
const openGroups = () => ['Support', 'Policies'].map((name) => fireEvent.click(group(name)));

test('the copyright line comes from the message catalog and includes the year', () => {
  render(
    <FormatterProvider locale="en" messages={{ 'tavlo.footer.copyright': 'Since {copyRightYear}' }}>
      <TavloFooter copyRightYear={2026} />
    </FormatterProvider>,
  );
  expect(screen.getByText('Since 2026')).toBeTruthy();
});

test('footer headings are capitalized by the same rule in every language', () => {
  render(
    <FormatterProvider locale="tr" messages={{ 'tavlo.footer.policies': 'Politikalar' }}>
      <TavloFooter />
    </FormatterProvider>,
  );
  // Turkish rules would turn "i" into a dotted capital "İ". The expected plain "I" shows that the
  // capitals don't depend on the locale.
  expect(group('Politikalar').textContent).toBe('POLITIKALAR');
});

test.each([
  ['Community', ['Community Support']],
  ['Cookie Policy', ['View Cookie Policy', { accessPoint: 'footer' }]],
  ['X', ['Click Social Link', { Media: 'Twitter' }]],
  ['Level Access website accessibility icon', ['Click Essential Accountability']],
])('a click on "%s" is tracked and opens one page', (name, event) => {
  const mixpanelTrackHelper = vi.fn();
  render(<TavloFooter mixpanelProps={{ tracker: { mixpanelTrackHelper } }} />);
  openGroups();
  // Listens at the document, above the container React renders into, so the component's own
  // handler has already run when the default action is cancelled.
  const opened = vi.fn((event: MouseEvent) => event.preventDefault());
  document.addEventListener('click', opened, { once: true });
  fireEvent.click(link(name));
  document.removeEventListener('click', opened);
  // Compares the complete list of calls, so a second event or an additional argument fails as
  // well.
  expect(mixpanelTrackHelper.mock.calls).toEqual([event]);
  // A normal link is opened by the browser; an icon calls `window.open`.
  expect(link(name).getAttribute('href') ? 1 : open.mock.calls.length).toBe(1);
});

test('without a tracker every link still works', () => {
  render(<TavloFooter languageCode="de" />);
  openGroups();
  // The icons are not native links, so Enter has to be handled by the component; this covers that
  // path.
  fireEvent.keyDown(link('Facebook'), { key: 'Enter' });
  expect(open).toHaveBeenCalledOnce();
  expect(link('Contact Support').getAttribute('href')).toMatch(/language=de$/);
});

test('each footer group opens independently, and becomes narrow only after it has closed', () => {
  vi.useFakeTimers();
  render(<TavloFooter />);
  // The class sits on the accordion's root, not on the button, hence the way up through `closest`.
  const isWide = (name: string) => group(name).closest('.MuiAccordion-root')?.matches('.portalAccordion-expanded');
  openGroups();
  expect([isWide('Support'), isWide('Policies')]).toEqual([true, true]);
  fireEvent.click(group('Support'));
  // The class must last through 99 ms and go at 100. `act` applies the state change that the timer
  // causes before the next check.
  act(() => vi.advanceTimersByTime(99));
  expect(isWide('Support')).toBe(true);
  act(() => vi.advanceTimersByTime(1));
  expect([isWide('Support'), isWide('Policies')]).toEqual([false, true]);
});
