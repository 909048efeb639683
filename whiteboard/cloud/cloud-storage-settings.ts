import type { CloudStorageSettings as Settings } from '#platform/engine';

/** Where the store is, and the keys to it. They come from the engine and are never stored. */
export class CloudStorageSettings implements Settings {
  region = '';
  bucketName = '';
  prefix = '';
  /** Only compared with earlier settings. Requests don't use it. */
  url = '';
  accessKey = '';
  secretKey = '';
  sessionToken = '';

  static from(settings: Settings): CloudStorageSettings {
    const own = new CloudStorageSettings();
    for (const name of names) own[name] = settings[name];
    return own;
  }

  equals(other: Settings): boolean {
    return names.every((name) => this[name] === other[name]);
  }
}

const names = Object.keys(new CloudStorageSettings()) as (keyof Settings)[];
