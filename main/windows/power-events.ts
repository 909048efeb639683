import { shell } from '#platform/shell';
import type { WindowGovernance } from './governance/index.ts';

/** Focus events that the system causes while it wakes up mean nothing. */
const WAKING_TIME = 1000;

/** While nobody can use the screen the menu is closed and stays so. `closeMenu` asks its page to close it. */
export function followPowerEvents(governance: WindowGovernance, closeMenu: () => void): void {
  const { platform, power } = shell();
  let locked = false;
  const begin = () =>
    governance.transition('systemModal', {
      before: () => governance.getState() === 'menuOpen' && closeMenu(),
      action: () => governance.setSystemSuspending(true),
    });
  const end = () =>
    governance.transition('idle', {
      before: () => {
        governance.setSystemSuspending(false);
        governance.setShouldSuppressFocus(true, { timeout: WAKING_TIME });
      },
    });
  power.on('lock-screen', () => {
    locked = true;
    begin();
  });
  power.on('unlock-screen', () => {
    locked = false;
    end();
  });
  // macOS locks its screen before it sleeps.
  if (platform === 'darwin') return;
  power.on('suspend', begin);
  // Whoever wakes a locked computer still has to unlock it.
  power.on('resume', () => locked || end());
}
