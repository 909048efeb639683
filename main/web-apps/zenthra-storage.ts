import { SecureStorage } from '../storage/index.ts';

export class ZenthraStorage extends SecureStorage {
  storageFilePath(): string {
    return 'zenthra-storage.data';
  }
}
