import { SecureStorageConstant } from '#common';
import { bridged } from '../bridged-window.ts';
import type { UserProfileData } from '../store/index.ts';

const { MODULE_ENGAGEMENT, ACTION_READ, ACTION_UPDATE, FILE_NOT_FOUND, SUCCESS } = SecureStorageConstant;

type UserEntries = Readonly<Record<string, { doroviZiraz?: { hasRegisteredInterest?: boolean } } | undefined>>;

/** Under which a teacher's interest is remembered on this computer. */
export function userKeyOf(profile: UserProfileData | undefined): string {
  return profile?.email?.trim().toLowerCase() || 'guest';
}

export async function hasRegisteredInterest(profile: UserProfileData | undefined): Promise<boolean> {
  try {
    return (await readUsers())[userKeyOf(profile)]?.doroviZiraz?.hasRegisteredInterest === true;
  } catch (error) {
    console.error('Failed to read Dorovi Ziraz storage:', error);
    return false;
  }
}

/**
 * Other tools keep their entries in the same record, so only this page's own part is written. Users that can't be read
 * are not written over either.
 */
export async function registerDoroviZirazInterest(profile: UserProfileData | undefined): Promise<void> {
  const users = await readUsers();
  const key = userKeyOf(profile);
  const registeredAt = new Date().toISOString();
  const entry = { ...users[key], doroviZiraz: { hasRegisteredInterest: true, registeredAt } };
  const answer = await storage(
    ACTION_UPDATE,
    JSON.stringify({ updatedAt: registeredAt, users: { ...users, [key]: entry } }),
  );
  if (answer !== SUCCESS) throw new Error(`Failed to save Dorovi Ziraz storage: ${answer}`);
}

async function readUsers(): Promise<UserEntries> {
  const answer = await storage(ACTION_READ, '');
  if (!answer || answer === FILE_NOT_FOUND) return {};
  return (JSON.parse(answer) as { users?: UserEntries }).users ?? {};
}

async function storage(action: string, value: string): Promise<string> {
  return (await bridged.deskhost?.secureStorageAction(MODULE_ENGAGEMENT, action, value)) ?? '';
}
