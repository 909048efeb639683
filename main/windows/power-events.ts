import { shell } from '#platform/shell';
import type { WindowGovernance } from './governance/index.ts';

/** Focus events that the system causes while it wakes up mean nothing. */
const WAKING_TIME = 1000;

/** While nobody can use the screen the menu is closed and stays so. `closeMenu` asks its page to close it. */
export function followPowerEvents(governance: WindowGovernance, closeMenu: () => void): void {
  const { platform, power } = shell();
  let locked = false;
  const leave = () => {
    if (governance.getState() === 'menuOpen') closeMenu();
    governance.setSystemSuspending(true);
  };
  const comeBack = () => {
    governance.setSystemSuspending(false);
    governance.setShouldSuppressFocus(true, { timeout: WAKING_TIME });
  };
  const begin = () => governance.transition('systemModal', { before: leave });
  const end = () => governance.transition('idle', { before: comeBack });
  power.on('lock-screen', () => {
    locked = true;
    begin();
  });
  power.on('unlock-screen', () => {
    locked = false;
    end();
  });
  // On macOS sleep is no focus state of its own.
  power.on('suspend', platform === 'darwin' ? leave : begin);
  power.on('resume', () => {
    // Whoever wakes a locked computer still has to unlock it.
    if (locked) return;
    if (platform === 'darwin') comeBack();
    else end();
  });
}
