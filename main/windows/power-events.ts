import { shell } from '#platform/shell';
import type { WindowGovernance } from './governance/index.ts';

/** How long focus events are ignored after the system has woken up. */
const WAKING_TIME = 1000;

/**
 * Closes the menu while the screen is locked or the computer sleeps, and keeps it closed. `closeMenu` asks its page to
 * close it.
 */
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
  // On macOS, sleep isn't a focus state of its own.
  power.on('suspend', platform === 'darwin' ? leave : begin);
  power.on('resume', () => {
    // A locked computer must still be unlocked.
    if (locked) return;
    if (platform === 'darwin') comeBack();
    else end();
  });
}
