// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloCheckbox } from './checkbox.tsx';
import { TavloRadio } from './radio.tsx';
import { TavloScaleSelection } from './scale-selection.tsx';

afterEach(cleanup);

test('a checkbox follows its checked property, and its label toggles it unless that is turned off', () => {
  const onChange = vi.fn();
  const { rerender } = render(<TavloCheckbox label="Repeat" checked onChange={onChange} />);
  const box = screen.getByRole<HTMLInputElement>('checkbox', { name: 'Repeat' });
  rerender(<TavloCheckbox label="Repeat" checked={false} onChange={onChange} />);
  expect([box.checked, onChange.mock.calls.length]).toEqual([false, 0]);
  fireEvent.click(screen.getByText('Repeat'));
  expect([box.checked, onChange.mock.lastCall?.[1]]).toEqual([true, true]);
  rerender(<TavloCheckbox label="Repeat" checked={false} isControlled />);
  rerender(<TavloCheckbox label="Repeat" checked isControlled />);
  fireEvent.click(screen.getByText('Repeat'));
  expect(box.checked).toBe(true);
  cleanup();
  render(<TavloCheckbox label="Repeat" labelClickable={false} />);
  fireEvent.click(screen.getByText('Repeat'));
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(false);
});

test('a checkbox can have the label 0', () => {
  render(<TavloCheckbox label={0} />);
  expect(screen.getByRole('checkbox', { name: '0' })).toBeTruthy();
});

test('a checkbox group keeps the order in which its boxes were checked', () => {
  const onChange = vi.fn();
  const options = ['a', 'b', 'c'].map((value) => ({ value, label: value.toUpperCase() }));
  render(<TavloCheckbox.Group name="letters" options={options} value={['b']} onChange={onChange} />);
  expect(screen.getByRole('group', { name: 'letters' })).toBeTruthy();
  fireEvent.click(screen.getByText('A'));
  fireEvent.click(screen.getByText('B'));
  expect(onChange.mock.calls).toEqual([[['b', 'a']], [['a']]]);
});

test('a radio group shows a choice at once, and follows a new value from its parent', () => {
  const onChange = vi.fn();
  const options = [
    { value: 'digital', label: 'Digital' },
    { value: 'analog', label: 'Analog' },
    { value: 'sand', label: 'Sand', disabled: true },
  ];
  const group = (value: string) => <TavloRadio groupLabel="Face" options={options} value={value} onChange={onChange} />;
  const chosen = () =>
    screen.getAllByRole<HTMLInputElement>('radio').flatMap((radio) => (radio.checked ? radio.value : []));
  const { rerender } = render(group('none of them'));
  expect(chosen()).toEqual([]);
  fireEvent.click(screen.getByText('Analog'));
  expect(chosen()).toEqual(['analog']);
  expect(onChange.mock.lastCall?.[0].target.value).toBe('analog');
  rerender(group('digital'));
  expect(chosen()).toEqual(['digital']);
  expect(screen.getByRole('radiogroup', { name: 'Face' })).toBeTruthy();
});

test('a scale without a selection marks its first option on keyboard focus, and arrow keys select at once', async () => {
  const onChange = vi.fn();
  const scales = [1, 2, 3].map((value) => ({ value, label: `${value} s` }));
  const { rerender } = render(<TavloScaleSelection id="spin" scales={scales} value="2" onChange={onChange} />);
  const current = () =>
    screen.getAllByRole('radio').findIndex((radio) => radio.getAttribute('aria-checked') === 'true');
  expect(current()).toBe(-1);
  await userEvent.tab();
  expect([current(), onChange.mock.calls.length]).toEqual([0, 0]);
  await userEvent.keyboard('{ArrowRight}{End}{End}');
  expect(onChange.mock.calls).toEqual([
    [scales[1], undefined],
    [scales[2], undefined],
    [scales[2], undefined],
  ]);
  fireEvent.click(screen.getByText('1 s'));
  fireEvent.click(screen.getByText('1 s'));
  expect(onChange).toHaveBeenCalledTimes(4);
  expect(onChange.mock.lastCall?.[1].type).toBe('click');
  rerender(<TavloScaleSelection id="spin" scales={scales} value={2} onChange={onChange} disabled />);
  fireEvent.click(screen.getByText('3 s'));
  expect([current(), onChange.mock.calls.length]).toEqual([1, 4]);
});
