// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloCard, type TavloCardProps } from './card.tsx';

// Unmounts the card after a test, because `screen` searches the whole document and would otherwise
// find earlier cards too.
afterEach(cleanup);

// Each row gives the props, the state classes and the accessible name of the corner icon. The
// classes are compared as an ordered list, so a row must follow the order in `TavloCard`, with
// `readonly` before `clickable`. In the last row the card is editable but has no title, hence no
// header and no icon.
test.each<[TavloCardProps, classes: string[], icon: string | undefined]>([
  [{ title: 'List' }, ['editable'], 'Edit card'],
  [{ title: 'List', locked: true }, ['locked'], 'Locked card'],
  [{ title: 'List', readonly: true }, ['readonly'], undefined],
  [{ title: 'List', onCardClick: vi.fn() }, ['readonly', 'clickable'], undefined],
  [{ title: 'List', onCardClick: vi.fn(), loading: true }, ['readonly'], undefined],
  [{}, ['editable'], undefined],
])('a card with %o has the right state and icon', (props, states, icon) => {
  const { container } = render(<TavloCard {...props} />);
  const card = container.querySelector('.TavloCard-root');
  const found = [...(card?.classList ?? [])].filter(
    (name) => name.startsWith('TavloCard-') && name !== 'TavloCard-root',
  );
  expect(found).toEqual(states.map((state) => `TavloCard-${state}`));
  expect(screen.queryByRole('img')?.getAttribute('aria-label') ?? undefined).toBe(icon);
});

test('a clickable card responds to clicks and keys, but not while it loads', () => {
  const onCardClick = vi.fn();
  const { rerender } = render(<TavloCard title="Open" onCardClick={onCardClick} />);
  const card = screen.getByRole('button');
  fireEvent.click(card);
  fireEvent.keyDown(card, { key: 'Enter' });
  fireEvent.keyDown(card, { key: ' ' });
  expect(onCardClick).toHaveBeenCalledTimes(3);
  // Rerendering keeps the same DOM element, so `card` can still be used below.
  rerender(<TavloCard title="Open" onCardClick={onCardClick} loading />);
  fireEvent.click(card);
  fireEvent.keyDown(card, { key: 'Enter' });
  expect(onCardClick).toHaveBeenCalledTimes(3);
  // While loading, the card gives up the button role but keeps its tab stop, so keyboard focus
  // isn't lost.
  expect([card.getAttribute('role'), card.tabIndex]).toEqual([null, 0]);
});

test("a click on the corner icon doesn't click the card, and does nothing on a locked card", () => {
  const [onCardClick, onIconClick] = [vi.fn(), vi.fn()];
  const icon = <i className="icon-delete" />;
  const props = { title: 'List', icon, iconLabel: 'Delete', onCardClick, onIconClick };
  const { rerender } = render(<TavloCard {...props} />);
  fireEvent.click(screen.getByRole('button', { name: 'Delete' }));
  fireEvent.keyDown(screen.getByRole('button', { name: 'Delete' }), { key: 'Enter' });
  expect(onIconClick).toHaveBeenCalledTimes(2);
  rerender(<TavloCard {...props} locked />);
  // Without an active handler the icon has the role `img`, so it is looked up differently here.
  // The click still stops at the icon, which is why `onCardClick` stays uncalled.
  fireEvent.click(screen.getByRole('img', { name: 'Delete' }));
  expect(onIconClick).toHaveBeenCalledTimes(2);
  expect(onCardClick).not.toHaveBeenCalled();
});

test('a reload is announced when it ends, and only if the user asked for it', () => {
  const card = (loading: boolean) => <TavloCard title="List" onRefresh={() => {}} loading={loading} />;
  const { rerender } = render(card(true));
  const said = () => screen.getByRole('status').textContent;
  // This load ends without a click on the reload button, so nothing is announced.
  rerender(card(false));
  expect(said()).toBe('');
  // The second round checks that the old announcement is cleared when loading starts again, and
  // that another click brings it back.
  for (let times = 0; times < 2; times++) {
    fireEvent.click(screen.getByRole('button', { name: 'reload card' }));
    rerender(card(true));
    expect(said()).toBe('');
    rerender(card(false));
    expect(said()).toBe('card reloaded');
  }
});

test('a card with an error shows only the error', () => {
  render(
    <TavloCard title="Failed" isError loading>
      Try again
    </TavloCard>,
  );
  // The two texts touch because `textContent` joins neighbouring elements without a space.
  // `titleExtra` is missing, so the children serve as the message.
  expect(screen.getByText('Failed').closest('.TavloCard-content-error')?.textContent).toBe('FailedTry again');
  expect(document.querySelector('.icon-loading')).toBeNull();
});
