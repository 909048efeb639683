// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloMessage, type TavloMessageProps } from './message.tsx';
import { TavloStatusIcon, type TavloStatusIconProps } from './status-icon.tsx';

afterEach(cleanup);

const nested = (
  <>
    <b>{3}</b> names
  </>
);

test.each<[TavloMessageProps, spoken: string]>([
  [{ type: 'error', children: 'Not saved', extraText: 'Try again' }, 'error Not saved Try again'],
  [{ type: 'info', children: 'Saved' }, 'Saved'],
  [
    { type: 'destructiveSuccess', children: 'Deleted', extraText: 'For good', inline: true },
    'success Deleted For good',
  ],
  [{ type: 'alert', children: nested }, 'alert 3  names'],
])('%o is announced as one text', (props, spoken) => {
  render(<TavloMessage {...props} />);
  expect(screen.getByRole('alert').textContent).toBe(spoken);
});

test('only an inline success message can be closed, by click or Enter', () => {
  const onClose = vi.fn();
  const { rerender } = render(<TavloMessage type="success" inline onClose={onClose} />);
  const close = screen.getByRole('button', { name: 'close' });
  fireEvent.click(close);
  fireEvent.keyDown(close, { key: 'Enter' });
  fireEvent.keyDown(close, { key: ' ' });
  expect(onClose).toHaveBeenCalledTimes(2);
  rerender(<TavloMessage type="error" inline onClose={onClose} />);
  expect(screen.queryByRole('button')).toBeNull();
});

test.each<[TavloStatusIconProps, role: string | null, name: string | null]>([
  [{ type: 'success', variant: 'filled' }, 'img', 'success'],
  [{ type: 'error' }, 'img', 'error'],
  [{ type: 'alert' }, null, null],
  [{ type: 'alert', 'aria-label': 'Check it' }, 'img', 'Check it'],
  [{ iconName: 'icon-more-horizontal' }, 'button', 'more information'],
  [{ type: 'info', iconName: 'icon-wifi-on' }, 'img', 'connected'],
])('the status icon with %o has the right role and accessible name', (props, role, name) => {
  const { container } = render(<TavloStatusIcon {...props} />);
  const glyph = container.querySelector('i');
  expect([glyph?.getAttribute('role') ?? null, glyph?.getAttribute('aria-label') ?? null]).toEqual([role, name]);
});

test.each([
  [false, 1],
  [true, 2],
])('with textClickable %s, a click on the icon and one on the text call onClick %i times', (textClickable, times) => {
  const onClick = vi.fn();
  const { container } = render(
    <TavloStatusIcon type="info" onClick={onClick} textClickable={textClickable}>
      More
    </TavloStatusIcon>,
  );
  fireEvent.click(container.querySelector('i')!);
  fireEvent.click(screen.getByText('More'));
  expect(onClick).toHaveBeenCalledTimes(times);
});
