import type { CloudStorageSettings as Settings } from '#platform/engine';

/** Where the store is to look, and with which keys. They come from the engine, and are kept nowhere. */
export class CloudStorageSettings implements Settings {
  region = '';
  bucketName = '';
  prefix = '';
  /** It is compared, but the store isn't reached by it. */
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
