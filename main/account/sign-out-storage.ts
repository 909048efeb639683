import { SecureStorage } from '../storage/index.ts';

/** The sign-out token that the suite followed last, as plain text. No page may read it. */
export class SignOutStorage extends SecureStorage {
  storageFilePath(): string {
    return 'sign-out-storage.data';
  }
}
