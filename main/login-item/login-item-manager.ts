import { execFile } from 'node:child_process';
import { Emitter } from '#common';
import { shell } from '#platform/shell';
import { settingsStore } from '../storage/index.ts';
import { OPEN_AT_LOGIN_ARGUMENT } from './open-at-login.ts';

const FIRST_RUN_KEY = 'FIRST_RUN';

/** The result of checking the login item on macOS. "ERROR" also means that there is none. */
type Validation = 'DELETED' | 'VALID' | 'ERROR' | string;

/**
 * Deletes a login item that starts another copy of the application. The path is passed as an argument, never as code.
 */
const validation = `
on run argv
  tell application "System Events"
    set found to first login item whose name contains "Quilvane Tessaro"
    if (item 1 of argv) contains (path of found as text) then return "VALID"
    delete found
    return "DELETED"
  end tell
end run`;

/** Makes the installed suite start when the user logs in. */
export class LoginItemManager extends Emitter<{ isFirstRun: [value: boolean] }> {
  async initialize(): Promise<void> {
    const { application, platform } = shell();
    if (!application.packaged) return;
    if (platform === 'win32') application.setLoginItem({ openAtLogin: true, args: [OPEN_AT_LOGIN_ARGUMENT] });
    if (platform === 'darwin') this.#settleMacItem(await this.validateLoginItem());
  }

  async validateLoginItem(): Promise<Validation> {
    const ownPath = shell().application.argv[0] ?? '';
    return new Promise((resolve) => {
      execFile('osascript', ['-e', validation, ownPath], (error, output, complaint) =>
        resolve(error || complaint ? 'ERROR' : output.trim()),
      );
    });
  }

  isFirstRun(): boolean {
    const first = settingsStore.get(FIRST_RUN_KEY) === undefined;
    if (first) settingsStore.set(FIRST_RUN_KEY, false);
    this.emit('isFirstRun', first);
    return first;
  }

  /** Registers the login item again where needed, but not after the user has removed it. */
  #settleMacItem(found: Validation): void {
    const register = () => shell().application.setLoginItem({ openAtLogin: true });
    if (found === 'ERROR' && this.isFirstRun()) register();
    if (found === 'DELETED') {
      register();
      this.emit('isFirstRun', true);
    }
    if (found === 'VALID') this.emit('isFirstRun', false);
  }
}
