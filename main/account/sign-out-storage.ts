import { SecureStorage } from '../storage/index.ts';

/** The token of the last sign-out that was followed, as plain text. No page may read it. */
export class SignOutStorage extends SecureStorage {
  storageFilePath(): string {
    return 'sign-out-storage.data';
  }
}
