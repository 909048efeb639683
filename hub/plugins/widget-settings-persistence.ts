import {
  LEGACY_WIDGET_TYPE_NAMES,
  SecureStorageConstant,
  WIDGET_SETTINGS_KEY_PREFIX,
  WIDGET_SETTINGS_PERSIST_KEY_PREFIX,
} from '#common';

/** The interface to an encrypted file of the main process. */
export interface SecureStorage {
  /**
   * Returns the stored record, or null if there is none. If the file can't be read, the next write must not replace it.
   */
  getModel(): object | null;
  /** Replaces the record. Returns "SUCCESS" or an error message. */
  setModel(model: object): string;
}

export interface WidgetSettingsStores {
  widgetSettings: SecureStorage;
  signIn: Pick<SecureStorage, 'getModel'>;
  userProfile: Pick<SecureStorage, 'getModel'>;
}

type Bucket = Readonly<Record<string, string>>;
/** New texts by key; undefined deletes the key. */
type Changes = Readonly<Record<string, string | undefined>>;

/**
 * Minimum time between two writes. A slider may change its setting a hundred times a second, and each write encrypts
 * the settings of all users.
 */
const WRITE_INTERVAL_MS = 250;

/**
 * The widget settings of the user who is signed in at the time of the call; none if nobody is. The first change is
 * written at once, those shortly after it together.
 */
export class WidgetSettingsPersistence {
  readonly #stores: WidgetSettingsStores;
  /** Changes that aren't written yet, by user. */
  readonly #waiting = new Map<string, Changes>();
  #pause: ReturnType<typeof setTimeout> | undefined;

  constructor(stores: WidgetSettingsStores) {
    this.#stores = stores;
  }

  /** Returns the signed-in user's e-mail address. */
  userKey(): string | undefined {
    const { id_token: token } = (this.#stores.signIn.getModel() ?? {}) as { id_token?: string };
    const { email } = (this.#stores.userProfile.getModel() ?? {}) as { email?: string };
    return token && email ? email : undefined;
  }

  getItem(key: string): string | null {
    return this.find(key)?.text ?? null;
  }

  /** Returns a stored text and its key, which may be an older form of the requested one. */
  find(key: string): { key: string; text: string } | undefined {
    const user = this.userKey();
    if (user === undefined) return undefined;
    const bucket = apply(this.#stored().get(user), this.#waiting.get(user));
    const found = widgetSettingsKeyCandidates(key).find((candidate) => bucket[candidate]);
    return found === undefined ? undefined : { key: found, text: bucket[found]! };
  }

  setItem(key: string, text: string): void {
    this.#change({ ...removal(key), [key]: text });
  }

  /** Renames a key in one write, because the settings could be lost between two. */
  moveItem(from: string, to: string): void {
    const text = this.find(from)?.text;
    if (text !== undefined) this.#change({ ...removal(to), [from]: undefined, [to]: text });
  }

  removeItem(key: string): void {
    this.#change(removal(key));
  }

  /** Writes waiting changes at once. Must be called when the hub ends. */
  flush(): void {
    clearTimeout(this.#pause);
    this.#pause = undefined;
    if (this.#waiting.size === 0) return;
    // The other users' settings are written back as they were read.
    const settings = this.#stored();
    for (const [user, changes] of this.#waiting) settings.set(user, apply(settings.get(user), changes));
    const status = this.#stores.widgetSettings.setModel({
      updatedAt: new Date().toISOString(),
      version: 1,
      settings: Object.fromEntries(settings),
    });
    if (status === SecureStorageConstant.SUCCESS) this.#waiting.clear();
    // The changes stay in the queue, and the next write tries again.
    else console.error('WidgetSettingsPersistence: failed to write the widget settings:', status);
  }

  #stored(): Map<string, Bucket> {
    const { settings } = (this.#stores.widgetSettings.getModel() ?? {}) as { settings?: Record<string, Bucket> };
    return new Map(Object.entries(settings ?? {}));
  }

  #change(changes: Changes): void {
    const user = this.userKey();
    if (user === undefined) return;
    this.#waiting.set(user, { ...this.#waiting.get(user), ...changes });
    if (this.#pause === undefined) this.#write();
  }

  #write(): void {
    this.flush();
    this.#pause = setTimeout(() => {
      this.#pause = undefined;
      if (this.#waiting.size > 0) this.#write();
    }, WRITE_INTERVAL_MS);
  }
}

/** Returns the keys under which settings may be stored, the current one first. */
export function widgetSettingsKeyCandidates(key: string): string[] {
  const current = key.startsWith(WIDGET_SETTINGS_PERSIST_KEY_PREFIX)
    ? key.slice(WIDGET_SETTINGS_PERSIST_KEY_PREFIX.length)
    : key;
  if (!current.startsWith(WIDGET_SETTINGS_KEY_PREFIX)) return [key];
  const earlierType = LEGACY_WIDGET_TYPE_NAMES[current.slice(WIDGET_SETTINGS_KEY_PREFIX.length)];
  const earlier = WIDGET_SETTINGS_KEY_PREFIX + earlierType;
  return [
    current,
    ...(earlierType ? [earlier, WIDGET_SETTINGS_PERSIST_KEY_PREFIX + earlier] : []),
    WIDGET_SETTINGS_PERSIST_KEY_PREFIX + current,
  ];
}

function removal(key: string): Changes {
  const earlier = key.startsWith(WIDGET_SETTINGS_KEY_PREFIX) && WIDGET_SETTINGS_PERSIST_KEY_PREFIX + key;
  return { [key]: undefined, ...(earlier && { [earlier]: undefined }) };
}

function apply(bucket: Bucket = {}, changes: Changes = {}): Bucket {
  const entries = Object.entries<string | undefined>({ ...bucket, ...changes });
  return Object.fromEntries(entries.filter((entry): entry is [string, string] => entry[1] !== undefined));
}
