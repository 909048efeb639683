import { afterEach, test } from 'vitest';
import { type OnScreen, openOnScreen } from '../browser/browser.fixture.ts';
import { eventually } from '../browser/polling.fixture.ts';

let desktop: OnScreen;
afterEach(() => desktop?.end());

test('a notification stays until it is dismissed, even if the screen reloads', async () => {
  desktop = await openOnScreen({});
  const { screen, shell } = desktop;
  const card = screen.getByRole('alert');
  shell.application.notify({ title: 'No paper', text: 'The printer waits.' });
  await eventually(() => card.innerText()).toMatch(/No paper\s+The printer waits\./);
  await screen.reload();
  await card.getByRole('button', { name: 'Dismiss' }).click();
  await eventually(() => card.count()).toBe(0);
});
