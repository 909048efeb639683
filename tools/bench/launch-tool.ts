import type { Frame, Locator, Page } from 'playwright-core';

/**
 * Chooses a tool as a teacher does: in the launcher's bar or its popup. A press in taskbar or dock opens a closed
 * launcher.
 */
export async function launchTool(screen: Page, launcher: Frame, tool: string): Promise<void> {
  const bar = launcher.locator('.UtilityBelt.open');
  if (!(await bar.isVisible())) await openLauncher(screen, bar);
  const choice = launcher.getByText(tool, { exact: true }).first();
  if (!(await choice.isVisible())) await launcher.locator('#AppApps').click();
  await choice.click();
  await bar.waitFor({ state: 'hidden' });
}

async function openLauncher(screen: Page, bar: Locator): Promise<void> {
  const system = screen.getByRole('navigation', { name: /Taskbar|Dock/ });
  const button = system.getByRole('button', { name: /Tessaro/ }).first();
  // A launcher that has just closed ignores for a moment what could be a late part of that.
  await screen.waitForTimeout(500);
  for (let tries = 1; ; tries += 1) {
    await button.click();
    try {
      return await bar.waitFor({ timeout: 5000 });
    } catch (error) {
      if (tries === 3) throw error;
    }
  }
}
