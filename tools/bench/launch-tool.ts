import type { Frame, Page } from 'playwright-core';

/** Chooses a tool as a teacher does: in the launcher's bar or its popup. A press in taskbar or dock opens a closed launcher. */
export async function launchTool(screen: Page, launcher: Frame, tool: string): Promise<void> {
  const bar = launcher.locator('.UtilityBelt.open');
  if (!(await bar.isVisible())) {
    const system = screen.getByRole('navigation', { name: /Taskbar|Dock/ });
    await system
      .getByRole('button', { name: /Tessaro/ })
      .first()
      .click();
  }
  const choice = launcher.getByText(tool, { exact: true }).first();
  if (!(await choice.isVisible())) await launcher.locator('#AppApps').click();
  await choice.click();
  await bar.waitFor({ state: 'hidden' });
}
