// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloSwitch } from './switch.tsx';

afterEach(cleanup);

const isOn = () => screen.getByRole<HTMLInputElement>('switch').checked;

test('a switch toggles by itself, and follows its parent when the checked property changes', () => {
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

test('a switch with three states cycles through them, even if its parent keeps the first value', () => {
  const onThreeStateChange = vi.fn();
  render(<TavloSwitch threeStateMode checked={null} onThreeStateChange={onThreeStateChange} />);
  const control = screen.getByRole('switch');
  const spoken = [control.getAttribute('aria-checked')];
  for (const _ of [1, 2, 3]) {
    fireEvent.click(control);
    spoken.push(control.getAttribute('aria-checked'));
  }
  expect(onThreeStateChange.mock.calls.map(([, state]) => state)).toEqual([true, false, null]);
  expect(spoken).toEqual(['mixed', 'true', 'false', 'mixed']);
});

test.each([
  [true, true],
  [false, false],
])('with labelClickable %s, a click on the label turns the switch on: %s', (labelClickable, on) => {
  render(<TavloSwitch label="No repeat" labelClickable={labelClickable} />);
  fireEvent.click(screen.getByText('No repeat'));
  expect(isOn()).toBe(on);
});
