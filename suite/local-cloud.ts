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
