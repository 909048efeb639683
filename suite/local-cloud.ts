import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Membership } from '#platform/cloud';

/** The cloud on this computer, which all starts without settings share; with settings only its names are known here. */
export async function reachLocalCloud(settings: string | undefined, folder: string): Promise<Membership | undefined> {
  const { joinCloud, resolveLocalhostNames } = await import('#platform/cloud');
  resolveLocalhostNames();
  if (settings !== undefined) return undefined;
  return joinCloud({ folder: join(homedir(), '.tessaro-cloud'), webPages: join(folder, '../web') });
}
