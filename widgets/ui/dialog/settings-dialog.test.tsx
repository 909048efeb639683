// @vitest-environment jsdom
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useRef, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { RtlProvider } from '#design';
import type { Direction } from '#i18n';
import { SettingsDropdownField } from '../dropdown/settings-dropdown-field.tsx';
import { WidgetSettingsDialog } from './settings-dialog.tsx';

afterEach(cleanup);

/**
 * Plays the parent that the dialog needs: it holds the open state and the active tab, since the
 * dialog only reports changes. The dropdown's value stays "Banana" whatever is chosen, so choices
 * are visible only through onChoose.
 */
function Page({ direction = 'ltr', onChoose }: { direction?: Direction; onChoose: (fruit: string) => void }) {
  const trigger = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [tab, setTab] = useState('style');
  const options = ['Apple', 'Banana', 'Cherry'].map((label) => ({ value: label, label }));
  return (
    <main dir={direction}>
      <button ref={trigger} type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {open && (
        <WidgetSettingsDialog
          title="Settings"
          closeLabel="Close"
          tabs={[
            {
              id: 'style',
              label: 'Style',
              content: (
                <SettingsDropdownField
                  label="Fruit"
                  value="Banana"
                  options={options}
                  activationRequired
                  onChange={onChoose}
                />
              ),
            },
            { id: 'touch', label: 'Touch', content: <input type="checkbox" aria-label="Direct" /> },
          ]}
          activeTab={tab}
          onActiveTabChange={setTab}
          onClose={() => setOpen(false)}
          triggerRef={trigger}
          openInput="keyboard"
          direction={direction}
        />
      )}
    </main>
  );
}

function open(direction: Direction = 'ltr') {
  const onChoose = vi.fn();
  render(
    <RtlProvider>
      <Page direction={direction} onChoose={onChoose} />
    </RtlProvider>,
  );
  // The tests open the dialog with Enter, which needs the focus on this button.
  screen.getByText('Open').focus();
  return { onChoose, keys: userEvent.setup() };
}

/** The text or label of the focused element. */
const focused = () => {
  const element = document.activeElement as HTMLElement;
  // Tabs and the dropdown are recognised by their text, the close button and the checkbox by their
  // label.
  return element.getAttribute('aria-label') ?? element.textContent;
};

// The keys are pressed after the Enter that opens the dialog, so they start from the Style tab.
// Tab goes from there to the dropdown, then wraps to the close button, and Shift with Tab wraps
// back to the dropdown.
test.each<[string, Direction, string, string]>([
  ['the active tab gets the focus when the dialog opens', 'ltr', '', 'Style'],
  ['the arrow keys move through the tabs and wrap around', 'ltr', '{ArrowRight}{ArrowRight}{ArrowLeft}', 'Touch'],
  ['the arrow keys are reversed on a right-to-left page', 'rtl', '{ArrowLeft}', 'Touch'],
  ['the up arrow moves to the close button', 'ltr', '{ArrowUp}', 'Close'],
  ['the down arrow moves to the first control', 'ltr', '{ArrowDown}', 'Banana'],
  ['the down arrow wraps around after the last control', 'ltr', '{ArrowDown}{ArrowDown}', 'Close'],
  ['Tab stays inside the dialog', 'ltr', '{Tab}{Tab}{Shift>}{Tab}{/Shift}', 'Banana'],
])('%s', async (_, direction, keys, label) => {
  const { keys: keyboard } = open(direction);
  await keyboard.keyboard(`{Enter}${keys}`);
  expect(focused()).toBe(label);
});

test('the first Escape closes an open list, the second one the dialog, and the focus returns to its button', async () => {
  const { keys, onChoose } = open();
  // Enter opens the dialog, Down moves from the tab to the dropdown, and the second Enter opens
  // its list.
  await keys.keyboard('{Enter}{ArrowDown}{Enter}');
  await waitFor(() => expect(document.activeElement?.getAttribute('role')).toBe('option'));
  await keys.keyboard('{Escape}');
  // The focus returns to the dropdown with a delay. The next Enter has to wait for it, or it could
  // go to another element.
  await waitFor(() => expect(document.activeElement?.className).toContain('interactive-dropdown-trigger'));
  expect(screen.queryByRole('listbox')).toBeNull();

  await keys.keyboard('{Enter}');
  await waitFor(() => expect(document.activeElement?.getAttribute('role')).toBe('option'));
  await keys.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  // Comparing all calls also shows that moving through the options reports nothing; only Enter
  // does.
  expect(onChoose.mock.calls).toEqual([['Cherry']]);
  await waitFor(() => expect(document.activeElement?.className).toContain('interactive-dropdown-trigger'));
  // With the list closed, the same key now reaches the dialog, which closes and focuses the button
  // given as triggerRef.
  await keys.keyboard('{Escape}');
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(focused()).toBe('Open');
});

test('keys of a remote control, which only reach the window, operate the focused control', async () => {
  const { keys } = open();
  await keys.keyboard('{Enter}');
  // Dispatched on the window, the event has no element as its target, so the dialog reacts only
  // because it resends such keys to the focused element. The awaited promise lets pending
  // microtasks run before the next key.
  const send = async (key: string) => {
    window.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
    await Promise.resolve();
  };
  // Right focuses the Touch tab, Enter activates it with a click by the dialog, and Down enters
  // its panel.
  for (const key of ['ArrowRight', 'Enter', 'ArrowDown']) await send(key);
  await waitFor(() => expect(focused()).toBe('Direct'));
  // The browser doesn't toggle a checkbox for a Space sent by a script, so the dialog clicks it.
  // Checking both states shows that each key toggles it exactly once; two clicks would cancel each
  // other out.
  for (const on of [true, false]) {
    await send(' ');
    expect((document.activeElement as HTMLInputElement).checked).toBe(on);
  }
  // Backspace closes the dialog just as Escape does.
  await send('Backspace');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
});
