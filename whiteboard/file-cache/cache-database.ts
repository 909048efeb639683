const databaseName = 'com.qvw.whiteboard-sdk.fileCache';
const databaseVersion = 1;
/** The database of an older version. */
const oldDatabaseName = 'ZT_STORE';

/** Three stores with the MD5 of each file as the key: its bytes, when it was last used, and its size. */
export const storeNames = { blob: 'BLOB_STORE', date: 'USE_DATE_STORE', size: 'SIZE_STORE' } as const;
type StoreName = (typeof storeNames)[keyof typeof storeNames];

export interface CacheRecords {
  [storeNames.blob]: { blob: Blob };
  [storeNames.date]: { recentlyUsed: number };
  [storeNames.size]: { size: number };
}

/** The file cache's database. It is opened when first needed, and again after the browser has closed it. */
export class CacheDatabase {
  protected idb: IDBDatabase | undefined;
  #opening: Promise<void> | undefined;

  /** Opens the database if necessary. Calls during the opening share its promise. */
  protected establish(): Promise<void> {
    if (this.#opening) return this.#opening;
    if (this.isOpenedDB()) return Promise.resolve();
    this.#opening = this.#open().finally(() => {
      this.#opening = undefined;
    });
    return this.#opening;
  }

  protected isOpenedDB(): boolean {
    try {
      this.idb?.transaction(storeNames.blob).abort();
      return this.idb !== undefined;
    } catch (error) {
      return (error as DOMException).name !== 'InvalidStateError';
    }
  }

  protected getObjectStore(name: StoreName, mode: IDBTransactionMode): IDBObjectStore {
    if (!this.idb || !['readonly', 'readwrite'].includes(mode)) throw new Error(`Can't open ${name} for "${mode}"`);
    return this.idb.transaction(name, mode).objectStore(name);
  }

  protected getBlobStore(mode: IDBTransactionMode): IDBObjectStore {
    return this.getObjectStore(storeNames.blob, mode);
  }

  protected getDateStore(mode: IDBTransactionMode): IDBObjectStore {
    return this.getObjectStore(storeNames.date, mode);
  }

  protected getSizeStore(mode: IDBTransactionMode): IDBObjectStore {
    return this.getObjectStore(storeNames.size, mode);
  }

  /** Changes several stores in one transaction. */
  change(edit: (stores: Readonly<Record<StoreName, IDBObjectStore>>) => void): Promise<void> {
    const names = Object.values(storeNames);
    const transaction = this.idb!.transaction(names, 'readwrite');
    const stores = Object.fromEntries(names.map((name) => [name, transaction.objectStore(name)]));
    return new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
      edit(stores as Record<StoreName, IDBObjectStore>);
    });
  }

  #open(): Promise<void> {
    indexedDB.deleteDatabase(oldDatabaseName);
    return new Promise((resolve, reject) => {
      const request = indexedDB.open(databaseName, databaseVersion);
      request.onupgradeneeded = () => {
        createStores(request.result);
        this.created();
      };
      request.onsuccess = () => {
        this.idb = request.result;
        // Another tab opens a newer version, or the user clears the site's data.
        request.result.onversionchange = () => request.result.close();
        this.opened();
        resolve();
      };
      request.onerror = (event) => {
        this.idb = undefined;
        reject({ error: "Can't open indexDB", event });
      };
    });
  }

  protected created(): void {}

  protected opened(): void {}
}

function createStores(database: IDBDatabase): void {
  database.createObjectStore(storeNames.blob);
  const dates = database.createObjectStore(storeNames.date);
  database.createObjectStore(storeNames.size).createIndex('size', 'size', { unique: false });
  dates.createIndex('recentlyUsed', 'recentlyUsed', { unique: false });
}

export function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = (event) => reject(new Error("Can't process request indexDB", { cause: event }));
  });
}
