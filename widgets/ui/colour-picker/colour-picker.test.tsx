// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { ColourPicker, type ColourPickerProps } from './colour-picker.tsx';

// The testing library cleans up by itself only where afterEach is a global, and here it is
// imported. Without this line, pickers of earlier tests would stay in the document and be found
// too.
afterEach(cleanup);

/**
 * With the default six columns, these seven presets and the custom swatch fill two rows: indices 0
 * to 5, then 6 (#FFFFFF) and 7 (custom). The arrow key tests rely on these positions.
 */
const presets = ['#7D3F98', '#1573D4', '#008805', '#EB6A00', '#CB2A2A', '#282036', '#FFFFFF'].map((value) => ({
  value,
  label: value,
}));
const labels = {
  group: 'Colour',
  custom: 'Custom',
  saturationValue: 'Saturation and brightness',
  hue: 'Hue',
  saturationValueText: (saturation: number, brightness: number) => `${saturation}, ${brightness}`,
  hueValueText: (hue: number) => `${hue} degrees`,
  navigationInstructions: 'Enter changes the colour',
  activeInstructions: 'The arrows change the colour',
  // The suffix puts the selection into the accessible name, so one check of the name covers both
  // focus and selection.
  selected: (label: string) => `${label}, chosen`,
};

/** A parent that passes the chosen colour back. */
function Kept({ value: initial, onChange, ...props }: Pick<ColourPickerProps, 'value' | 'onChange'>) {
  const [value, setValue] = useState(initial);
  // Each arrow key adjusts the value the picker was last given. Without passing it back, repeated
  // presses would start from the same colour again.
  const keep = (colour: string) => {
    onChange(colour);
    setValue(colour);
  };
  return <ColourPicker value={value} presets={presets} labels={labels} {...props} onChange={keep} />;
}

function draw(value: string, props: Partial<ColourPickerProps> = {}) {
  const onChange = vi.fn();
  render(<Kept value={value} onChange={onChange} {...props} />);
  return { onChange, keys: userEvent.setup() };
}

const focused = () => document.activeElement?.getAttribute('aria-label');

test.each([
  ['along a row and not past its end', 'ltr', '{ArrowRight>8/}', '#282036'],
  ['in the opposite direction on a right-to-left page', 'rtl', '{ArrowLeft}{ArrowLeft}{ArrowRight}', '#1573D4'],
  ['down to the next row', 'ltr', '{ArrowDown}', '#FFFFFF'],
  ['to the custom colour', 'ltr', '{ArrowDown}{ArrowRight}', 'Custom'],
] as const)('the arrow keys move the focus %s', async (_, direction, keys, label) => {
  // The value is in lower case but still selects the preset #7D3F98, so Tab lands on index 0.
  // Eight presses to the right then stop at index 5.
  const { keys: keyboard } = draw('#7d3f98', { direction });
  await keyboard.tab();
  expect(focused()).toBe('#7D3F98, chosen');
  await keyboard.keyboard(keys);
  expect(focused()).toBe(label);
});

test('arrow keys beyond the first and the last row are left to the surrounding page', async () => {
  const onNavigateOut = vi.fn();
  // This is index 2. Up leads to -4 and Down to 8, and neither exists among the indices 0 to 7.
  const { keys } = draw('#008805', { onNavigateOut });
  await keys.tab();
  await keys.keyboard('{ArrowUp}{ArrowDown}');
  expect(onNavigateOut.mock.calls).toEqual([['before'], ['after']]);
  expect(focused()).toBe('#008805, chosen');
});

test.each(['inline', 'overlay'] as const)('keys can choose any colour (%s)', async (customPickerPresentation) => {
  // Red is not a preset, so the custom swatch counts as selected and is the stop for Tab.
  const { onChange, keys } = draw('#FF0000', { customPickerPresentation });
  await keys.tab();
  expect(focused()).toBe('Custom, chosen');
  await keys.keyboard('{Enter}');
  expect(focused()).toBe(labels.saturationValue);
  expect(screen.getByRole('status').textContent).toBe(labels.navigationInstructions);

  // The first Down moves to the hue. After Enter, the second one lowers the hue from 0 to -18,
  // which wraps to 342.
  await keys.keyboard('{ArrowDown}{Enter}{ArrowDown}');
  expect(onChange).toHaveBeenLastCalledWith('#FF004C');
  expect(screen.getByRole('slider', { name: 'Hue' }).getAttribute('aria-valuetext')).toBe('342 degrees');
  expect(screen.getByRole('status').textContent).toBe(labels.activeInstructions);

  // The first Escape or Backspace ends the change, and the next one closes the panel.
  await keys.keyboard('{Escape}{ArrowUp}{Enter}{ArrowUp}{ArrowLeft}');
  // Brightness was already 100, so Up changed nothing. Left lowered the saturation from 100 to 95,
  // which lifts green from 00 to 0D.
  expect(onChange).toHaveBeenLastCalledWith('#FF0D55');
  await keys.keyboard('{Backspace}{Escape}');
  expect(screen.queryByRole('slider')).toBeNull();
  expect(focused()).toBe('Custom, chosen');
});

test('a colour without saturation keeps its previous hue', async () => {
  const { onChange, keys } = draw('#0D0DFF');
  await keys.tab();
  // The first Enter opens the panel and the second activates the area. About 19 steps of 5 use up
  // the saturation, and the remaining presses stay at 0.
  await keys.keyboard('{Enter}{Enter}{ArrowLeft>25/}');
  expect(onChange).toHaveBeenLastCalledWith('#FFFFFF');
  expect(screen.getByRole('slider', { name: 'Hue' }).getAttribute('aria-valuetext')).toBe('240 degrees');
  await keys.keyboard('{ArrowRight}');
  // Saturation 5 with the kept hue of 240 lowers red and green to F2. A hue of 0 would give
  // #FFF2F2 instead.
  expect(onChange).toHaveBeenLastCalledWith('#F2F2FF');
});

test('a colour picker with zero columns throws an error', () => {
  // React logs errors thrown while rendering, which would clutter the output of a passing test.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(() => draw('#FFFFFF', { columns: 0 })).toThrow(
    'ColourPicker columns must be a positive integer, received "0"',
  );
});
