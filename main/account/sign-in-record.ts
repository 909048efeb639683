import { SecureStorageConstant } from '#common';
import { SignInStorage, UserProfileStorage } from '../storage/index.ts';

/** The stored sign-in. Times are seconds since 1970 unless said otherwise. */
export interface SignInRecord {
  /** When the teacher signed in (ISO format). Unique for each sign-in. */
  updatedAt?: string;
  version?: number;
  user_id?: string;
  auth_time?: number;
  device_id?: string;
  id_token?: string;
  /** Lifetime of the id token (seconds). */
  access_expires?: number;
  refresh_token?: string;
  /** The web session: its two cookies, and when they expire. */
  qvn_session?: string;
  xsrf_token?: string;
  expirationDate?: number;
}

/** The stored sign-in; empty if no teacher is signed in. */
export function readSignIn(): SignInRecord {
  return SignInStorage.getInstance().getModel() ?? {};
}

/** Whether this is still the current sign-in. The teacher may have signed out meanwhile, or another one signed in. */
export function isSameSignIn(signIn: SignInRecord): boolean {
  const { id_token, updatedAt } = readSignIn();
  return id_token !== undefined && updatedAt === signIn.updatedAt;
}

/** Adds fields to the stored sign-in, unless that has changed meanwhile. Returns whether they were stored. */
export function addToSignIn(signIn: SignInRecord, fields: SignInRecord): boolean {
  if (!isSameSignIn(signIn)) return false;
  return SignInStorage.getInstance().updateModel({ ...fields }) === SecureStorageConstant.SUCCESS;
}

/** Deletes the teacher's tokens, web session and profile. */
export function forgetAccount(): void {
  for (const store of [SignInStorage.getInstance(), UserProfileStorage.getInstance()]) {
    const result = store.delete();
    if (store.getModel()) console.error(`${store.storageFilePath()} is still there after the sign-out: ${result}`);
  }
}
