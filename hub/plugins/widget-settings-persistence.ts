import {
  LEGACY_WIDGET_TYPE_NAMES,
  SecureStorageConstant,
  WIDGET_SETTINGS_KEY_PREFIX,
  WIDGET_SETTINGS_PERSIST_KEY_PREFIX,
} from '#common';

/** An encrypted file of the main process, as the hub needs it. */
export interface SecureStorage {
  /** The stored record, or null when there is none. A file that can't be read must not be lost by the next write. */
  getModel(): object | null;
  /** Replaces the record and answers "SUCCESS" or what went wrong. */
  setModel(model: object): string;
}

export interface WidgetSettingsStores {
  widgetSettings: SecureStorage;
  signIn: Pick<SecureStorage, 'getModel'>;
  userProfile: Pick<SecureStorage, 'getModel'>;
}

type Bucket = Readonly<Record<string, string>>;
/** New texts by key; without a text the key goes. */
type Changes = Readonly<Record<string, string | undefined>>;

/** A slider changes its setting a hundred times a second, and each write encrypts the settings of all users. */
const WRITE_INTERVAL_MS = 250;

/**
 * The widget settings of whoever is signed in at the moment of the call; signed out there are none. The first change is
 * written at once, those that follow it closely together.
 */
export class WidgetSettingsPersistence {
  readonly #stores: WidgetSettingsStores;
  /** What is still to be written, by the user who changed it. */
  readonly #waiting = new Map<string, Changes>();
  #pause: ReturnType<typeof setTimeout> | undefined;

  constructor(stores: WidgetSettingsStores) {
    this.#stores = stores;
  }

  /** The signed-in user's e-mail address. */
  userKey(): string | undefined {
    const { id_token: token } = (this.#stores.signIn.getModel() ?? {}) as { id_token?: string };
    const { email } = (this.#stores.userProfile.getModel() ?? {}) as { email?: string };
    return token && email ? email : undefined;
  }

  getItem(key: string): string | null {
    return this.find(key)?.text ?? null;
  }

  /** The stored text and the key under which it was found, which may be an earlier one. */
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

  /** In one write: were it two and the first failed, the settings would be gone. */
  moveItem(from: string, to: string): void {
    const text = this.find(from)?.text;
    if (text !== undefined) this.#change({ ...removal(to), [from]: undefined, [to]: text });
  }

  removeItem(key: string): void {
    this.#change(removal(key));
  }

  /** Writes what waits. Whoever ends the hub calls this. */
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
    // It stays with what waits, and the next write tries again.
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

/** The keys under which settings may be stored, the current one first. */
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
