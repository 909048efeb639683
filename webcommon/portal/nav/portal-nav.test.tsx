// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloMobileNavBarContainer } from './mobile-nav-bar.tsx';
import type { NavItem } from './nav-tree.ts';
import { TavloNav } from './portal-nav.tsx';

// Testing Library cleans up by itself only if afterEach is a global. A tree left over from an
// earlier test would be found first, because the helpers look up ids in the whole document.
afterEach(cleanup);

/**
 * Covers three levels, a disabled entry and one with an empty list of children. The first entry,
 * devices, is what the tests expect to be selected by default.
 */
const navItems: NavItem[] = [
  {
    nodeId: 'devices',
    label: 'Devices',
    path: '/devices',
    childNodes: [
      { nodeId: 'panels', label: 'Panels', childNodes: [{ nodeId: 'offline', label: 'Offline' }] },
      { nodeId: 'groups', label: 'Groups' },
    ],
  },
  { nodeId: 'users', label: 'Users', childNodes: [{ nodeId: 'teachers', label: 'Teachers' }] },
  { nodeId: 'reports', label: 'Reports', disabled: true },
  { nodeId: 'empty', label: 'Empty', childNodes: [] },
];

/**
 * The `!` only quiets the type checker. The result is null for a row that isn't in the page, and
 * some tests check just that.
 */
const row = (id: string) => document.getElementById(id)!;
const arrow = (id: string) => row(id).querySelector<HTMLElement>('.TavloNav-icon-arrow')!;
const selected = () => [...document.querySelectorAll('[aria-current="page"]')].map(({ id }) => id);
/**
 * An element without an id of its own, such as a focused arrow, counts as the row two levels above
 * it.
 */
const focused = () => document.activeElement?.id || document.activeElement?.parentElement?.parentElement?.id;

/** Presses keys in sequence. Each goes to the element that has the focus at that moment. */
function press(start: HTMLElement, ...keys: string[]) {
  start.focus();
  for (const key of keys) fireEvent.keyDown(document.activeElement!, { key });
}

test('only one top-level entry is open at a time, and reopening one restores the entries inside it', async () => {
  render(<TavloNav navItems={navItems} />);
  fireEvent.click(arrow('devices'));
  fireEvent.click(arrow('panels'));
  // The open entries go from panels and devices to users and panels. The nested id stays in the
  // list although its row goes away, so reopening devices shows offline at once.
  fireEvent.click(arrow('users'));
  expect(row('teachers')).not.toBeNull();
  // A closing branch stays in the page until its transition ends, so its rows don't vanish with
  // the click.
  await waitFor(() => expect(row('panels')).toBeNull());
  fireEvent.click(arrow('devices'));
  expect(row('offline')).not.toBeNull();
  expect(selected()).toEqual(['devices']);
});

test('the arrow keys move the focus within an open entry, and Escape closes it', () => {
  render(<TavloNav navItems={navItems} defaultExpanded={['devices']} />);
  press(row('devices'), 'ArrowDown');
  expect(focused()).toBe('panels');
  press(row('panels'), 'End');
  expect(focused()).toBe('groups');
  // Groups is the last stop of its branch, so the focus has nowhere to go and stays.
  press(row('groups'), 'ArrowDown');
  expect(focused()).toBe('groups');
  press(row('groups'), 'Enter');
  expect(selected()).toEqual(['groups']);
  press(row('groups'), 'Escape');
  expect(focused()).toBe('devices');
  expect(row('devices').getAttribute('aria-expanded')).toBe('false');
  press(row('users'), 'ArrowDown');
  // The arrow is a stop of its own after its row. `focused()` would give the id of the row for
  // both, so the elements themselves are compared.
  expect(document.activeElement).toBe(arrow('users'));
  press(row('users'), 'End');
  expect(focused()).toBe('empty');
});

test('a disabled entry can have the focus, but can’t be selected', () => {
  render(<TavloNav navItems={navItems} />);
  fireEvent.click(row('reports'));
  press(row('reports'), 'Enter', ' ');
  expect(selected()).toEqual(['devices']);
  press(row('reports'), 'ArrowDown');
  expect(focused()).toBe('empty');
});

test('an entry with an empty list of children has no arrow', () => {
  render(<TavloNav navItems={navItems} />);
  expect([row('empty').hasAttribute('aria-expanded'), arrow('empty')]).toEqual([false, null]);
});

test('open entries stay open when the page renders again', () => {
  const nav = () => <TavloNav navItems={navItems} defaultExpanded={['devices']} />;
  const { rerender } = render(nav());
  fireEvent.click(arrow('users'));
  // This passes a new but equal list. If it reset the state, devices would be open again and users
  // closed.
  rerender(nav());
  expect(row('users').getAttribute('aria-expanded')).toBe('true');
});

test('the mobile bar shows the selected entry, unless the page prevents the selection', () => {
  const onBeforeSelection = vi.fn((nodeId: string) => nodeId === 'users');
  render(<TavloMobileNavBarContainer {...{ navItems, onBeforeSelection }} defaultSelected="groups" />);
  const bar = row('mobile-nav');
  const state = () => [bar.textContent, bar.getAttribute('aria-expanded'), ...selected()];
  expect(state()).toEqual(['Groups', 'false']);
  fireEvent.click(bar);
  fireEvent.click(row('users'));
  // The callback returned true for users, so the label stays and the bar remains open.
  expect(state()).toEqual(['Groups', 'true']);
  fireEvent.click(row('devices'));
  expect(state()).toEqual(['Devices', 'true', 'devices']);
  // Choosing devices, which has children, left the bar open. Choosing an entry with nothing below
  // it closes the bar.
  fireEvent.click(row('empty'));
  expect(state()).toEqual(['Empty', 'false', 'empty']);
  expect(onBeforeSelection).toHaveBeenNthCalledWith(2, 'devices', '/devices', 'Devices');
  const panel = document.getElementById(bar.getAttribute('aria-controls')!);
  // The panel is closed by now, so the query has to include hidden elements.
  expect(panel).toBe(screen.getByRole('region', { hidden: true }));
});
