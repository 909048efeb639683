import { SecureStorageConstant } from '#common';
import { SignInStorage, UserProfileStorage } from '../storage/index.ts';

/** What the suite keeps of a sign-in. Times are seconds since 1970 unless said otherwise. */
export interface SignInRecord {
  /** When the sign-in was made, in ISO form: no two sign-ins share it. */
  updatedAt?: string;
  version?: number;
  user_id?: string;
  auth_time?: number;
  device_id?: string;
  id_token?: string;
  /** How many seconds the id token was given. */
  access_expires?: number;
  refresh_token?: string;
  /** The web session: its two cookies, and when they end. */
  qvn_session?: string;
  xsrf_token?: string;
  expirationDate?: number;
}

/** Empty while nobody is signed in. */
export function readSignIn(): SignInRecord {
  return SignInStorage.getInstance().getModel() ?? {};
}

/** Whether a sign-in still stands: meanwhile the teacher may have signed out, or somebody else in. */
export function isSameSignIn(signIn: SignInRecord): boolean {
  const { id_token, updatedAt } = readSignIn();
  return id_token !== undefined && updatedAt === signIn.updatedAt;
}

/** Adds what was fetched for a sign-in to its record, and answers whether it is stored. It belongs to no other sign-in. */
export function addToSignIn(signIn: SignInRecord, fields: SignInRecord): boolean {
  if (!isSameSignIn(signIn)) return false;
  return SignInStorage.getInstance().updateModel({ ...fields }) === SecureStorageConstant.SUCCESS;
}

/** Forgets the teacher: her tokens, her web session and her profile. */
export function forgetAccount(): void {
  for (const store of [SignInStorage.getInstance(), UserProfileStorage.getInstance()]) {
    const result = store.delete();
    if (store.getModel()) console.error(`${store.storageFilePath()} is still there after the sign-out: ${result}`);
  }
}
