import { afterAll, beforeAll, expect, test } from 'vitest';
import { PanelStage } from './panel.fixture.ts';

let panel: PanelStage;
beforeAll(async () => {
  panel = await PanelStage.open();
});
afterAll(() => panel?.close());

/** The control that gets the keys: the text of one of the panel's own buttons, or a window and an id in its page. */
async function focused(): Promise<string | undefined> {
  for (const frame of panel.page.frames()) {
    const [text, id] = await frame.evaluate(() => {
      const { activeElement } = document;
      const isHere = document.hasFocus() && activeElement?.matches('button, input, [tabindex]');
      return isHere ? [activeElement!.textContent, activeElement!.id] : [];
    });
    if (text !== undefined) return frame === panel.page.mainFrame() ? text : `${frame.url().split('/').at(-1)} ${id}`;
  }
  return undefined;
}

/** Presses the keys, and waits until the last one has led to this control. */
async function press(keys: string, control: string): Promise<void> {
  const names: Record<string, string> = { '←': 'ArrowLeft', '→': 'ArrowRight', '↑': 'ArrowUp', '↓': 'ArrowDown' };
  for (const key of keys) await panel.page.keyboard.press(names[key] ?? 'Enter');
  await expect.poll(focused, { timeout: 15_000, message: keys }).toBe(control);
}

test('a whole lesson is possible with nothing but the arrow keys, OK and Back', async () => {
  await panel.unpack();
  await panel.page.locator('.dock').waitFor();
  await press('↓', 'Spinner');
  await press('✓', '1 spinnerCircleInner');

  await press('↓→→', '1 controlbar-editSettings');
  await press('✓', 'E1 close-edit-mode');
  await panel.pressBack();
  await press('', '1 controlbar-editSettings');

  await press('←✓', '1 full-screen');
  await press('↓↓', '1 spinner-minimize');
  await press('✓', 'Spinner');
  await press('✓', '1 spinnerCircleInner');

  await press('↓→✓', '1 full-screen');
  await press('✓', '1 controlbar-editSettings');
  await press('↑↑', 'Add a window');
  await press('→', 'Leave full screen');
  await press('✓', '1 spinnerCircleInner');

  await press('↓↓', 'Spinner');
  await press('→', 'Timer');
  await press('✓', '1 play-icon-button');
  await press('✓', '1 pause-icon-button');
  await press('↓↓', 'Spinner');
  await press('✓', '1 spinnerCircleInner');
  await press('↓→→→✓', 'Spinner');
  await press('↑', '1 pause-icon-button');
});
