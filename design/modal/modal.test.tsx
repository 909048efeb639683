// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TavloInputSelect } from '../input-select/index.ts';
import { LaunchButtonSelect } from '../menu/launch-button-select.tsx';
import { TavloModal, type TavloModalProps } from './modal.tsx';

// The clock has to be fake before a dialog renders, so that the delay of the loading announcement
// can be stepped through.
beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  // Unmounts first, so that effects clear their timers while the fake clock is still installed.
  cleanup();
  vi.useRealTimers();
});

const element = (props: Partial<TavloModalProps>) => <TavloModal open title="Lists" {...props} />;

test('releasing Escape, clicking the backdrop and the default button each request closing once', () => {
  const onClose = vi.fn();
  // React events bubble through portals to the React parent, so this handler would see the Escape
  // if the dialog didn't stop it.
  const keyUpBelow = vi.fn();
  // biome-ignore lint/a11y/noStaticElementInteractions: it represents a component around the dialog
  render(<div onKeyUp={keyUpBelow}>{element({ onClose })}</div>);
  const dialog = screen.getByRole('alertdialog', { name: 'Lists' });
  fireEvent.keyDown(dialog, { key: 'Escape' });
  // MUI reports Escape on keydown, but TavloModal ignores that reason and waits for keyup.
  expect(onClose).not.toHaveBeenCalled();
  fireEvent.keyUp(dialog, { key: 'Escape' });
  expect(onClose).toHaveBeenCalledExactlyOnceWith();
  expect(keyUpBelow).not.toHaveBeenCalled();
  // MUI accepts a backdrop click only if the mouse was also pressed on the backdrop, hence the two
  // events.
  fireEvent.mouseDown(dialog.parentElement!);
  fireEvent.click(dialog.parentElement!);
  expect(onClose).toHaveBeenCalledTimes(2);
  fireEvent.click(screen.getByTestId('tavlo-modal-secondary-button'));
  expect(onClose).toHaveBeenCalledTimes(3);
});

test('the second click of a double click that opened a dialog neither closes it nor presses its buttons', () => {
  const onClose = vi.fn();
  const onClick = vi.fn();
  render(element({ onClose, buttonDefs: { primary: { label: 'Delete', onClick } } }));
  const button = screen.getByRole('button', { name: 'Delete' });
  const backdrop = screen.getByRole('alertdialog').parentElement!;
  // The detail of a mouse event is its click count: 2 marks the second click of a double click.
  const click = (target: HTMLElement, detail: number) => {
    fireEvent.mouseDown(target, { detail });
    fireEvent.click(target, { detail });
  };
  // No first click was recorded in this dialog, so both clicks with a count of 2 are swallowed in
  // the capture phase.
  click(backdrop, 2);
  click(button, 2);
  expect([onClose, onClick].map((called) => called.mock.calls.length)).toEqual([0, 0]);
  // Now the first click lands in the dialog and is remembered, so the second one passes as well:
  // two calls in total.
  click(button, 1);
  click(button, 2);
  expect(onClick).toHaveBeenCalledTimes(2);
});

test.each([
  [
    'a select',
    <LaunchButtonSelect key="select" title="Sound" options={[{ value: 'bell', label: 'Bell' }]} />,
    'button',
  ],
  ['a searchable select', <TavloInputSelect key="search" id="zone" options={['Lima', 'Rome']} />, 'combobox'],
])('the first Escape closes the list of %s, the second one the dialog', (_, select, role) => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  const onClose = vi.fn();
  // The empty footer removes Save and Cancel, so the select is the sole element that the role can
  // match.
  render(element({ onClose, footerComponent: <div />, children: select }));
  fireEvent.click(screen.getByRole(role));
  // Without this check, the later one for a closed list would also pass if the list had never
  // opened.
  expect(screen.queryByRole('listbox')).toBeTruthy();
  // Looks up the focused element for each event, as keydown may move the focus before keyup.
  const pressEscape = () => {
    fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
    fireEvent.keyUp(document.activeElement!, { key: 'Escape' });
  };
  pressEscape();
  expect(screen.queryByRole('listbox')).toBeNull();
  expect(onClose).not.toHaveBeenCalled();
  pressEscape();
  expect(onClose).toHaveBeenCalledOnce();
});

test('an error dialog always has a close button, and no other buttons', () => {
  // Both settings are overruled: the type forces the close button and drops the footer that would
  // show Retry.
  render(element({ type: 'error', closeButton: false, buttonDefs: { primary: { label: 'Retry' } } }));
  expect(screen.getAllByRole('button').map((button) => button.getAttribute('aria-label'))).toEqual(['close']);
  expect(screen.getByRole('dialog')).toBeTruthy();
});

test('a screen reader reads the text of a dialog when it opens, but not a form', () => {
  const description = () => {
    const id = screen.getByRole('alertdialog').getAttribute('aria-describedby');
    return id && document.getElementById(id)?.textContent;
  };
  const { rerender } = render(element({ children: <p>All 24 names will be deleted.</p> }));
  expect(description()).toBe('All 24 names will be deleted.');
  // The dialog stays open here, so this also shows that the description is checked again when the
  // content changes.
  rerender(element({ children: <input aria-label="Name" /> }));
  expect(description()).toBeNull();
});

test('loading is announced only after 200 ms', () => {
  const { rerender } = render(element({ type: 'informational' }));
  const announced = () => screen.queryByText('Loading') !== null;
  const wait = (loading: boolean, milliseconds: number) => {
    rerender(element({ type: 'informational', loading }));
    // Using act applies the state change of the timer before the next assertion.
    act(() => void vi.advanceTimersByTime(milliseconds));
  };
  // Loading ends after 100 of the 200 ms. The following 1000 ms prove that the timer was
  // cancelled, not just late.
  wait(true, 100);
  wait(false, 1000);
  expect(announced()).toBe(false);
  wait(true, 200);
  expect(announced()).toBe(true);
  wait(false, 0);
  expect(announced()).toBe(false);
});

test.each([
  [1, 'TavloMessage-large', 'TavloMessage-center'],
  [2, 'TavloMessage-medium', 'TavloMessage-left'],
])('a feedback dialog with %i messages shows them with %s and %s', (count, size, align) => {
  const messages = Array.from({ length: count }, () => ({ type: 'success', message: 'Saved' }) as const);
  // The title is unset because element would otherwise pass "Lists", which would name the dialog
  // instead of the messages.
  render(element({ type: 'feedback', title: undefined, messages }));
  const panels = [...document.querySelectorAll('.TavloMessage-root')];
  // Compares whole arrays, so the number of panels has to match, too: two messages need [true,
  // true].
  expect(panels.map(({ classList }) => classList.contains(size) && classList.contains(align))).toEqual(
    messages.map(() => true),
  );
});
