// @vitest-environment jsdom
import { cleanup, createEvent, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloButtonLink } from './button-link.tsx';
import { TavloLink } from './link.tsx';

/**
 * Replaced for the whole file, so that following a link opens no window and the arguments can be
 * checked.
 */
const open = vi.spyOn(window, 'open').mockReturnValue(null);

// Clearing drops the recorded calls but keeps the mocked return value. Without it, calls from the
// first test would break the later check that nothing was opened.
afterEach(() => {
  cleanup();
  open.mockClear();
});

test('a link to a new page is announced as such, and Enter opens it without a referrer', () => {
  const onClick = vi.fn();
  render(
    <TavloLink href="/help" target="_blank" onClick={onClick}>
      Help
    </TavloLink>,
  );
  const link = screen.getByRole('link', { name: 'Help (opens in new page)' });
  expect(link.getAttribute('rel')).toBe('noreferrer');
  // A simulated key press triggers no native navigation, so the call to `open` must come from the
  // component's own handler.
  fireEvent.keyDown(link, { key: 'Enter' });
  expect(onClick).toHaveBeenCalledOnce();
  expect(open).toHaveBeenCalledWith('/help', '_blank', 'noreferrer');
});

// Both states share one test because they switch off the same things: the address, the click and
// Enter handling, the extended name and the tab stop.
test.each([{ disabled: true }, { loading: true }])('a link with %o does nothing', (state) => {
  const onClick = vi.fn();
  render(
    <TavloLink href="/help" target="_blank" onClick={onClick} {...state}>
      Help
    </TavloLink>,
  );
  const link = screen.getByText('Help');
  fireEvent.click(link);
  fireEvent.keyDown(link, { key: 'Enter' });
  expect(onClick).not.toHaveBeenCalled();
  expect(open).not.toHaveBeenCalled();
  expect([link.getAttribute('href'), link.getAttribute('aria-label'), link.tabIndex]).toEqual([null, null, -1]);
});

test('a link with an empty aria-label is announced by its text', () => {
  const { container } = render(<TavloLink {...{ 'aria-label': '' }}>Help</TavloLink>);
  expect(container.querySelector('a')?.hasAttribute('aria-label')).toBe(false);
});

test('a link shown as a button responds to Enter, not to Space, and submits no form', () => {
  const onClick = vi.fn();
  render(
    <TavloLink component="button" onClick={onClick}>
      Retry
    </TavloLink>,
  );
  const button = screen.getByRole<HTMLButtonElement>('button', { name: 'Retry' });
  // Browsers click a button when Space is released, so cancelling the key release is what stops
  // Space. The event is created separately so that its `defaultPrevented` can be read afterwards.
  const release = createEvent.keyUp(button, { key: ' ' });
  fireEvent(button, release);
  expect(release.defaultPrevented).toBe(true);
  fireEvent.keyDown(button, { key: 'Enter' });
  expect(onClick).toHaveBeenCalledOnce();
  expect(button.type).toBe('button');
});

test('a button link is a single button, which does nothing while it loads', () => {
  const onClick = vi.fn();
  const { rerender } = render(
    <TavloButtonLink iconName="icon-download" onClick={onClick}>
      Download
    </TavloButtonLink>,
  );
  // `getByRole` throws if several elements match, which proves that the inner link isn't exposed
  // as a second button.
  const button = screen.getByRole('button', { name: 'Download' });
  fireEvent.click(screen.getByText('Download'));
  fireEvent.keyDown(button, { key: 'Enter' });
  // One call from the click on the inner text, which bubbles to the outer element, and one from
  // Enter. The count must stay at 2 while loading.
  expect(onClick).toHaveBeenCalledTimes(2);
  rerender(
    <TavloButtonLink iconName="icon-download" onClick={onClick} loading>
      Download
    </TavloButtonLink>,
  );
  fireEvent.click(button);
  fireEvent.keyDown(button, { key: 'Enter' });
  expect(onClick).toHaveBeenCalledTimes(2);
  // The icon is gone while loading.
  expect(button.querySelector('.icon-download')).toBeNull();
});
