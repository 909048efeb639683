import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Membership } from '#platform/cloud';

/**
 * Joins the cloud on this computer, which all starts without settings share. With settings, only makes its host names
 * known.
 */
export async function reachLocalCloud(settings: string | undefined, folder: string): Promise<Membership | undefined> {
  const { joinCloud, resolveLocalhostNames } = await import('#platform/cloud');
  resolveLocalhostNames();
  if (settings !== undefined) return undefined;
  return joinCloud({ folder: join(homedir(), '.tessaro-cloud'), webPages: join(folder, '../web') });
}

/** Whether a settings file names addresses that only this computer's cloud has. */
export function hasLocalAddresses(settings: string | undefined): boolean {
  try {
    return settings !== undefined && readFileSync(settings, 'utf8').includes('.localhost');
  } catch {
    // The start reports a file that can't be read when it loads the settings.
    return false;
  }
}
