// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloButton, type TavloButtonProps } from './button.tsx';

afterEach(cleanup);

function button(props: TavloButtonProps) {
  const { rerender } = render(<TavloButton {...props} />);
  return {
    element: screen.getByRole<HTMLButtonElement>('button'),
    change: (next: TavloButtonProps) => rerender(<TavloButton {...next} />),
  };
}

const icon = <i className="icon-close" />;

test.each<[what: string, TavloButtonProps, name: string, label: string | null]>([
  ['the label is the accessible name', { children: 'Save' }, 'Save', null],
  [
    'a hidden label becomes the aria-label',
    { children: 'Close', labelHidden: true, startIcon: icon },
    'Close',
    'Close',
  ],
  ['a loading button keeps its name', { children: 'Save', loading: true }, 'Save', null],
  [
    'a button with a centred loading indicator keeps its name',
    { children: 'Save', loading: true, loadingPosition: 'center' },
    'Save',
    null,
  ],
  ['a loading button without a label is named "Loading"', { loading: true }, 'Loading', null],
  [
    'an aria-label replaces the label as the name',
    { children: 'Save', loading: true, 'aria-label': 'Save list' },
    'Save list',
    'Save list',
  ],
])('%s', (_, props, name, label) => {
  const { element } = button(props);
  expect(screen.getByRole('button', { name })).toBe(element);
  expect(element.getAttribute('aria-label')).toBe(label);
  expect(element.getAttribute('aria-busy')).toBe(String(props.loading ?? false));
});

test("a loading button can't be clicked or reached with Tab, and submits nothing", () => {
  const onClick = vi.fn();
  const { element, change } = button({ children: 'Save', type: 'submit', onClick, loading: true });
  fireEvent.click(element);
  expect(onClick).not.toHaveBeenCalled();
  expect([element.type, element.tabIndex]).toEqual(['button', -1]);
  change({ children: 'Save', type: 'submit', onClick });
  fireEvent.click(element);
  expect(onClick).toHaveBeenCalledOnce();
  expect([element.type, element.tabIndex]).toEqual(['submit', 0]);
});

test('a button keeps its old text behind a centred loading indicator, so that its width stays', () => {
  const { element, change } = button({ children: 'Save' });
  change({ children: 'Saving your list', loading: true, loadingPosition: 'center' });
  expect(element.querySelector('.TavloButton-loadingIndicator + span')?.textContent).toBe('Save');
  expect(screen.getByRole('button', { name: 'Saving your list' })).toBe(element);
});

test('a text button always has the tertiary level', () => {
  const { element } = button({ children: 'More', level: 'primary', drawingStyle: 'text', startIcon: icon });
  expect([...element.classList].filter((name) => name.startsWith('TavloButton'))).toEqual([
    'TavloButton-root',
    'TavloButton-hasStartIcon',
    'TavloButton-tertiaryLevel',
    'TavloButton-purpleColor',
    'TavloButton-textDrawingStyle',
  ]);
});
