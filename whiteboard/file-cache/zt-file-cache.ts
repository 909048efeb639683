import type { CachedFileRef, FileSystem } from '#platform/engine';
import type { SettingsModule } from '../modules/settings.ts';
import { CacheDatabase, type CacheRecords, resultOf, storeNames } from './cache-database.ts';

interface Entry {
  readonly md5: string;
  readonly size: number;
  readonly recentlyUsed: number;
}

interface DatabaseStats {
  /** The least recently used first. */
  readonly entries: readonly Entry[];
  readonly total: number;
}

const firstTotalLimit = 4 * 1024 ** 3;
/** Maximum share of the browser's quota for this site that the cache takes. */
const shareOfQuota = 0.5;
/** Maximum share of the cache that one file takes. */
const shareOfFile = 0.7;

const marks = { red: '\u{1F534}', white: '\u26AA\uFE0F', green: '\u{1F7E2}', blue: '\u{1F535}', orange: '\u{1F7E0}' };

/** Caches the engine's files in the browser, by their MD5. When it is full, it removes the least recently used. */
export class ZTFileCache extends CacheDatabase {
  readonly FS: Pick<FileSystem, 'open'>;
  readonly settings: Pick<SettingsModule, 'printDebugFileCacheLogs'>;
  currentTotalLimit = firstTotalLimit;

  constructor(FS: Pick<FileSystem, 'open'>, settings: Pick<SettingsModule, 'printDebugFileCacheLogs'>) {
    super();
    this.FS = FS;
    this.settings = settings;
    void this.#followQuota();
  }

  /** Rejects at the first file that can't be stored although there is room. Files that are too large are left out. */
  async saveIfNeeded(files: readonly CachedFileRef[]): Promise<void> {
    await this.establish();
    for (const file of files) await this.#save(file);
  }

  /**
   * Returns an empty blob if the file isn't in the cache. It returns a blob and no bytes, because browsers can't always
   * copy the 300 MB of a video.
   */
  async loadIfExist(name: string, md5: string): Promise<Blob> {
    await this.establish();
    const record = await this.#read(md5);
    if (!record) return new Blob();
    await this.#touch(md5);
    this.#log('debug', marks.green, 'Loaded from indexedDB', { name, md5, record });
    return record.blob;
  }

  async checkMissingFiles(files: readonly CachedFileRef[]): Promise<CachedFileRef[]> {
    await this.establish();
    const keys = await resultOf(this.getBlobStore('readonly').getAllKeys());
    const missing = files.filter(({ md5 }) => !keys.includes(md5));
    this.#log('debug', marks.green, 'Checked', { keys, files, missing });
    return missing;
  }

  /** Empties the cache, to make room for data that has no other copy. */
  async clear(): Promise<void> {
    await this.establish();
    const { entries } = await this.getFetchDatabaseStats();
    await this.#release(entries, {});
  }

  get usefulLogsDuringDebugging(): boolean {
    return this.settings.printDebugFileCacheLogs;
  }

  getTotalLimit(): number {
    return this.currentTotalLimit;
  }

  /** Lowers the limit. A higher one is ignored. */
  setTotalLimit(limit: number): void {
    const oldLimit = this.currentTotalLimit;
    this.currentTotalLimit = Math.min(oldLimit, limit);
    if (this.currentTotalLimit === oldLimit) return;
    this.#log('debug', marks.white, 'Updated totalLimit', { totalLimit: this.currentTotalLimit, oldLimit });
  }

  getFileLimit(): number {
    return shareOfFile * this.getTotalLimit();
  }

  /** Lists the cached files. A blob whose size and date are missing gets its real size, and is removed first. */
  async getFetchDatabaseStats(): Promise<DatabaseStats> {
    const [keys, sizes, dates] = await Promise.all([
      resultOf(this.getBlobStore('readonly').getAllKeys()) as Promise<string[]>,
      readAll<CacheRecords[typeof storeNames.size]>(this.getSizeStore('readonly')),
      readAll<CacheRecords[typeof storeNames.date]>(this.getDateStore('readonly')),
    ]);
    const entries = await Promise.all(
      keys.map(async (md5) => ({
        md5,
        size: sizes.get(md5)?.size ?? (await this.#read(md5))?.blob.size ?? 0,
        recentlyUsed: dates.get(md5)?.recentlyUsed ?? 0,
      })),
    );
    entries.sort((one, other) => one.recentlyUsed - other.recentlyUsed);
    return { entries, total: sizeOf(entries) };
  }

  protected override created(): void {
    this.#log('debug', marks.white, 'Created indexedDB');
  }

  protected override opened(): void {
    this.#log('debug', marks.green, 'Opened indexedDB');
  }

  async #followQuota(): Promise<void> {
    try {
      const { quota } = await window.navigator.storage.estimate();
      if (quota !== undefined) this.setTotalLimit(shareOfQuota * quota);
    } catch (error) {
      this.#log('error', marks.red, "Can't get window.navigator.storage.estimate()", error);
    }
  }

  async #save(file: CachedFileRef): Promise<void> {
    const { md5 } = file;
    if ((await resultOf(this.getBlobStore('readonly').getKey(md5))) !== undefined) {
      console.debug(lineOf(marks.white, 'File already exist hm....'));
      this.#log('debug', marks.white, 'File already exist', { asset: file });
      await this.#touch(md5);
      return;
    }
    const blob = this.FS.open(file.path, '');
    const asset = { ...file, size: blob.size };
    const limits = { file: this.getFileLimit(), total: this.getTotalLimit() };
    if (blob.size > limits.file) {
      this.#log('warn', marks.blue, 'Skip too big file', { asset, limits });
      return;
    }
    const stats = await this.getFetchDatabaseStats();
    const surplus = stats.total + blob.size - limits.total;
    const evicted = surplus > 0 ? oldest(stats.entries, surplus) : [];
    await this.#release(evicted, { asset, limits });
    try {
      await this.#store(md5, blob);
    } catch (error) {
      const left = stats.entries.slice(evicted.length);
      if (!isQuotaExceeded(error) || stats.entries.length === 0) this.#fail(error, false, stats.entries);
      this.setTotalLimit(sizeOf(left) + blob.size);
      if (sizeOf(left) < blob.size) {
        const text = 'Skipped. Asset not fit to cache database, and are bigest that all current assets in database';
        this.#log('warn', marks.orange, text, { asset, entries: left, total: sizeOf(left), error });
        return;
      }
      await this.#release(oldest(left, blob.size), { asset });
      await this.#store(md5, blob).catch((again) => this.#fail(again, true, left));
    }
    this.#log('debug', marks.green, 'Saved in indexedDB', { asset });
  }

  async #store(md5: string, blob: Blob): Promise<void> {
    await this.change((stores) => {
      stores[storeNames.blob].put({ blob } satisfies CacheRecords[typeof storeNames.blob], md5);
      stores[storeNames.size].put({ size: blob.size } satisfies CacheRecords[typeof storeNames.size], md5);
      stores[storeNames.date].put(usedNow(), md5);
    });
    // Some browsers silently drop what there is no room for.
    if ((await resultOf(this.getBlobStore('readonly').getKey(md5))) === md5) return;
    const message = 'Despite being added correctly, the object is not in the database for unknown reasons.';
    throw new DOMException(message, 'QuotaExceededError');
  }

  async #release(entries: readonly Entry[], about: object): Promise<void> {
    if (entries.length === 0) return;
    await this.change((stores) => {
      for (const { md5 } of entries) for (const name of Object.values(storeNames)) stores[name].delete(md5);
    });
    this.#log('warn', marks.blue, 'Release space', { ...about, entries, sum: sizeOf(entries) });
  }

  async #touch(md5: string): Promise<void> {
    await resultOf(this.getDateStore('readwrite').put(usedNow(), md5));
  }

  #read(md5: string): Promise<CacheRecords[typeof storeNames.blob] | undefined> {
    return resultOf(this.getBlobStore('readonly').get(md5));
  }

  #fail(error: unknown, isRetries: boolean, entries: readonly Entry[]): never {
    const isQuotaExceededError = isQuotaExceeded(error);
    this.#log('error', marks.red, 're-throw', { isRetries, error, isQuotaExceededError, entries });
    throw error;
  }

  #log(level: 'debug' | 'warn' | 'error', mark: string, text: string, data: unknown = {}): void {
    if (this.usefulLogsDuringDebugging) console[level](lineOf(mark, text), data);
  }
}

/** The first entries that have this many bytes together, or all if they have fewer. */
function oldest(entries: readonly Entry[], bytes: number): readonly Entry[] {
  let sum = 0;
  const last = entries.findIndex(({ size }) => {
    sum += size;
    return sum >= bytes;
  });
  return last < 0 ? entries : entries.slice(0, last + 1);
}

function sizeOf(entries: readonly Entry[]): number {
  return entries.reduce((sum, { size }) => sum + size, 0);
}

function isQuotaExceeded(error: unknown): boolean {
  const { name, inner } = (error ?? {}) as { name?: unknown; inner?: { name?: unknown } };
  return name === 'QuotaExceededError' || inner?.name === 'QuotaExceededError';
}

async function readAll<Record>(store: IDBObjectStore): Promise<Map<string, Record>> {
  // Both are in the order of the keys, because they come from one transaction.
  const [keys, records] = await Promise.all([resultOf(store.getAllKeys()), resultOf(store.getAll())]);
  return new Map(keys.map((key, at) => [String(key), records[at]]));
}

function usedNow(): CacheRecords[typeof storeNames.date] {
  return { recentlyUsed: Date.now() };
}

function lineOf(mark: string, text: string): string {
  return `${mark} ZTFileCache | ${text}`;
}
