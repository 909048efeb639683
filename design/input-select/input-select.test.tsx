// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TavloInputSelect } from './input-select.tsx';
import type { TavloInputSelectProps } from './props.ts';

/**
 * The value may be a text as well as a number, since clearing the selection reports `''` as the
 * value.
 */
interface Zone {
  value?: string | number;
  label?: string;
}

/**
 * Paris has the value 0, so a check for a truthy value instead of a present one would lose this
 * selection.
 */
const paris = { value: 0, label: 'Paris' };
const lima = { value: 1, label: 'Lima' };
const rome = { value: 2, label: 'Rome' };
const zones: Zone[] = [paris, lima, rome];

// Announcements wait 1100 ms and searches 800 ms, so the tests move a fake clock instead of
// waiting.
beforeEach(() => {
  vi.useFakeTimers();
  // Without a canvas, the measured width of the label is 0.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
});
// The components unmount while the fake timers are still installed.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

type Settings = Partial<TavloInputSelectProps<Zone>>;

/** A parent that passes every choice back as the new value. */
function Owner({ value, onChange, ...settings }: Settings) {
  // `useState` reads `value` only at the first render, so a later `change({ value })` would not
  // replace the choice.
  const [chosen, setChosen] = useState(value);
  return (
    <TavloInputSelect
      id="zone"
      options={zones}
      {...settings}
      value={chosen}
      onChange={(next) => {
        onChange?.(next);
        setChosen(next as Zone);
      }}
    />
  );
}

/**
 * Renders an `Owner` and returns a spy for its reports. `change` renders the same `Owner` again
 * with the first settings plus the new ones, so the choice and the typed text survive.
 */
function select(settings: Settings = {}) {
  const onChange = vi.fn();
  const { rerender } = render(<Owner {...settings} onChange={onChange} />);
  return { onChange, change: (next: Settings) => rerender(<Owner {...settings} {...next} onChange={onChange} />) };
}

const field = () => screen.getByRole<HTMLInputElement>('combobox');
const said = () => screen.getByRole('status').textContent;
const option = (name: string) => screen.getByRole('option', { name });
/**
 * Gives an empty array for a closed list. The "No options" row isn't counted either, as its role
 * is `presentation`.
 */
const listed = () => screen.queryAllByRole('option').map((item) => item.textContent);
/**
 * Replaces the whole text of the field instead of adding to it. The input type tells typing from
 * pasting.
 */
const type = (text: string, inputType = 'insertText') =>
  fireEvent.input(field(), { target: { value: text }, inputType });
const wait = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds));
/**
 * Focusing is enough to open the list, so the tests need no click first.
 */
const focus = () => act(() => field().focus());

// "IM" matches only Lima, yet Paris stays selected and nothing is reported. The announcement is
// still empty after 1099 ms and appears at 1100 ms. "xyz" matches nothing, which does clear the
// selection.
test('the selection stays while the typed text matches an option, and the number of matches is announced', () => {
  const { onChange } = select({ value: paris });
  focus();
  expect(option('Paris').getAttribute('aria-selected')).toBe('true');
  type('IM');
  expect(listed()).toEqual(['Lima']);
  wait(1099);
  expect(said()).toBe('');
  wait(1);
  expect(said()).toBe('1 options found');
  expect(onChange).not.toHaveBeenCalled();
  type('xyz');
  expect(onChange.mock.calls).toEqual([[{ label: '', value: '' }]]);
  expect([listed(), screen.getByText('No options')]).toEqual([[], expect.anything()]);
  wait(1100);
  expect(said()).toBe('No options');
});

test('İstanbul stays selected while its name is typed in lower case', () => {
  const istanbul = { label: 'İstanbul', value: 'ist' };
  const { onChange } = select({ options: [istanbul, lima], value: istanbul });
  focus();
  type('ist');
  expect([listed(), onChange.mock.calls]).toEqual([['İstanbul'], []]);
});

// With `noEmptySelection` nothing is reported, so `lastCall` is undefined and so is the expected
// value. The third row shows that the empty value uses the configured field names.
test.each([
  ['', {}, { label: '', value: '' }],
  [' ', {}, { label: '', value: '' }],
  ['xyz', { customOptionValue: 'value', customOptionLabel: 'name' }, { name: '', value: '' }],
  ['xyz', { noEmptySelection: true }, undefined],
])('typing "%s" with the settings %o reports the value %o', (text, settings, told) => {
  const { onChange } = select({ value: paris, ...settings });
  focus();
  type(text);
  expect(onChange.mock.lastCall?.[0]).toEqual(told);
});

// The field keeps the focus after the first choice, so the second click has to open the list
// without a new focus event.
test('a click on the selected option closes the list and reports no change', () => {
  const onClose = vi.fn();
  const { onChange } = select({ value: paris, onClose });
  focus();
  fireEvent.click(option('Paris'));
  expect([listed(), onChange.mock.calls.length, onClose.mock.calls.length]).toEqual([[], 0, 1]);
  fireEvent.click(field());
  fireEvent.click(option('Rome'));
  expect([field().value, onChange.mock.calls]).toEqual(['Rome', [[rome]]]);
});

// The first ArrowDown stops at Paris, where Enter does nothing. If disabled options were skipped,
// it would reach Lima and the first expectation would fail.
test('a disabled option can be highlighted but not selected', () => {
  const { onChange } = select({ getOptionDisabled: (zone) => zone === paris });
  focus();
  fireEvent.keyDown(field(), { key: 'ArrowDown' });
  fireEvent.keyDown(field(), { key: 'Enter' });
  expect(onChange).not.toHaveBeenCalled();
  fireEvent.keyDown(field(), { key: 'ArrowDown' });
  fireEvent.keyDown(field(), { key: 'Enter' });
  expect(onChange).toHaveBeenCalledWith(lima);
});

test('the blank option is listed only while something is selected, and clears the selection', () => {
  const blankOption = { value: '', label: 'None' };
  const { onChange } = select({ value: rome, blankOption });
  focus();
  expect(listed()).toEqual(['None', 'Paris', 'Lima', 'Rome']);
  fireEvent.click(option('None'));
  expect(onChange).toHaveBeenCalledWith(blankOption);
  fireEvent.click(field());
  expect(listed()).toEqual(['Paris', 'Lima', 'Rome']);
});

// The first text would be searched for 800 ms after it was typed. The second arrives after 700 ms
// and restarts the wait, so only "ro" is searched for, 1500 ms after the first input.
test('a search runs once after a pause in typing, with the trimmed text in lower case', () => {
  const onSearch = vi.fn(() => false);
  select({ onSearch, value: paris });
  focus();
  type(' Ri');
  wait(700);
  type(' RO ');
  expect(field().getAttribute('aria-busy')).toBe('true');
  wait(800);
  expect(onSearch.mock.calls).toEqual([['ro']]);
  expect(field().getAttribute('aria-busy')).toBe('false');
});

// Paris is among the results in both cases. It is still marked as selected after typing, but not
// after pasting. The list is empty while `loading` is true.
test.each([
  ['insertText', ['Paris']],
  ['insertFromPaste', []],
])('after an input of the type %s, the search results show %j as selected', (inputType, chosen) => {
  const { change } = select({ onSearch: () => true, value: paris });
  focus();
  type('r', inputType);
  wait(800);
  change({ loading: true });
  expect(listed()).toEqual([]);
  change({ loading: false, options: [rome, paris] });
  expect(listed()).toEqual(['Rome', 'Paris']);
  const selected = screen.queryAllByRole('option', { selected: true });
  expect(selected.map((item) => item.textContent)).toEqual(chosen);
});

// No zone has a `code` field. The id "zone" in the message is the one that `Owner` sets.
test('options without the configured value field are logged as an error', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  select({ customOptionValue: 'code' });
  expect(log).toHaveBeenCalledWith(`InputSelect id "zone" error: 'customOptionValue' "code" is not present on options`);
});
