// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloSwitch } from './switch.tsx';

afterEach(cleanup);

const isOn = () => screen.getByRole<HTMLInputElement>('switch').checked;

test('a switch flips on its own, and follows its owner whenever the owner changes', () => {
  const onChange = vi.fn();
  const { rerender } = render(<TavloSwitch checked={false} onChange={onChange} />);
  fireEvent.click(screen.getByRole('switch'));
  expect(onChange).toHaveBeenCalledWith(expect.anything(), true);
  rerender(<TavloSwitch checked={false} />);
  expect(isOn()).toBe(true);
  rerender(<TavloSwitch checked />);
  rerender(<TavloSwitch checked={false} />);
  expect(isOn()).toBe(false);
});

test.each([
  [true, true],
  [false, false],
])('labelClickable %s: a click on the label turns it on: %s', (labelClickable, on) => {
  render(<TavloSwitch label="No repeat" labelClickable={labelClickable} />);
  fireEvent.click(screen.getByText('No repeat'));
  expect(isOn()).toBe(on);
});
