// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloInput, textOf } from './input.tsx';

afterEach(cleanup);

const field = () => screen.getByRole<HTMLInputElement>('textbox');

test.each([
  [0, '0'],
  [42, '42'],
  ['Ada', 'Ada'],
  ['', ''],
  [null, ''],
  [undefined, ''],
  [Number.NaN, ''],
])('the value %s shows as "%s"', (value, text) => expect(textOf(value)).toBe(text));

test('typed text shows at once, and only a new value from the parent replaces it', async () => {
  const onChange = vi.fn();
  const { rerender } = render(<TavloInput value="Ada" onChange={onChange} />);
  await userEvent.type(field(), '!');
  expect(field().value).toBe('Ada!');
  expect(onChange).toHaveBeenCalledOnce();
  rerender(<TavloInput value="Ada" onChange={onChange} />);
  expect(field().value).toBe('Ada!');
  rerender(<TavloInput value={0} onChange={onChange} />);
  expect(field().value).toBe('0');
});

test.each([{ isComposing: true }, { keyCode: 229 }])(
  "Enter that only confirms a word of an input method doesn't end the input: %o",
  (init) => {
    const onBlur = vi.fn();
    render(<TavloInput onBlur={onBlur} />);
    fireEvent.keyDown(field(), { key: 'Enter', ...init });
    expect(onBlur).not.toHaveBeenCalled();
  },
);

test('Enter confirms a single-line field and keeps the focus; in a multiline field it adds a line', async () => {
  const onBlur = vi.fn();
  const { rerender } = render(<TavloInput onBlur={onBlur} />);
  await userEvent.type(field(), 'a{Enter}');
  expect(onBlur).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(field());
  rerender(<TavloInput key="lines" multiline onBlur={onBlur} />);
  await userEvent.type(field(), 'a{Enter}b');
  expect(field().value).toBe('a\nb');
  expect(onBlur).toHaveBeenCalledOnce();
});

test('a multiline field takes at most 500 characters, or the given maximum', async () => {
  const { rerender } = render(<TavloInput multiline value={'a'.repeat(500)} />);
  await userEvent.type(field(), 'b');
  expect(field().value).toHaveLength(500);
  expect(screen.getByText('500/500')).toBeTruthy();
  rerender(<TavloInput multiline value="abc" inputProps={{ maxLength: 100 }} />);
  expect(screen.getByText('3/100')).toBeTruthy();
});

test('the label names the field without its asterisk, and a search field shows it as a placeholder', () => {
  const { rerender } = render(<TavloInput label="Name" required color="error" extraMessage="Missing" />);
  const named = screen.getByRole('textbox', { name: /^Name\s+error\s*Missing$/ });
  expect(named.getAttribute('aria-required')).toBe('true');
  expect(named.getAttribute('aria-invalid')).toBe('true');
  rerender(<TavloInput name="search" label="Find" placeholder="ignored" />);
  expect(document.querySelector('label')).toBeNull();
  expect(field().placeholder).toBe('Find');
});

test('the password toggle works by click and Enter, and is hidden while loading', () => {
  const toggled = vi.fn();
  const { rerender } = render(<TavloInput isPassword value="chalk" togglePasswordVisible={toggled} />);
  const input = document.querySelector('input');
  expect(input?.type).toBe('password');
  fireEvent.click(screen.getByRole('button', { name: 'Show password' }));
  expect(input?.type).toBe('text');
  fireEvent.keyDown(screen.getByRole('button', { name: 'Hide password' }), { key: 'Enter' });
  expect(input?.type).toBe('password');
  expect(toggled).toHaveBeenCalledTimes(2);
  rerender(<TavloInput isPassword value="chalk" loading />);
  expect(screen.queryByRole('button')).toBeNull();
});

test('the typed password is checked against the password rules', async () => {
  const judged = vi.fn();
  render(
    <TavloInput isPassword showPassword showSecurityLevel extraMessage=" " getPasswordValidationResult={judged} />,
  );
  expect(judged).toHaveBeenLastCalledWith(false);
  await userEvent.type(field(), 'Chalkb0ard');
  expect(judged).toHaveBeenLastCalledWith(true);
});
