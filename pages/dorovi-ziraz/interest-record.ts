import { SecureStorageConstant } from '#common';
import { bridged } from '../bridged-window.ts';
import type { UserProfileData } from '../store/index.ts';

const { MODULE_ENGAGEMENT, ACTION_READ, ACTION_UPDATE, FILE_NOT_FOUND, SUCCESS } = SecureStorageConstant;

type UserEntries = Readonly<Record<string, { doroviZiraz?: { hasRegisteredInterest?: boolean } } | undefined>>;

/** Returns the key under which a teacher's registration is stored on this computer. */
function userKeyOf(profile: UserProfileData | undefined): string {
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
 * Stores the registration. Other tools have entries in the same record, so only this page's part is written, and
 * nothing if the record can't be read.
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
