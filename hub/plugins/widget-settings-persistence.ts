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

type Bucket = Record<string, string>;

/** The widget settings of whoever is signed in at the moment of the call; signed out there are none. */
export class WidgetSettingsPersistence {
  readonly #stores: WidgetSettingsStores;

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
    const bucket = user === undefined ? undefined : this.#settings().get(user);
    const found = widgetSettingsKeyCandidates(key).find((candidate) => bucket?.[candidate]);
    return bucket && found !== undefined ? { key: found, text: bucket[found]! } : undefined;
  }

  setItem(key: string, text: string): void {
    this.#change((bucket) => ({ ...without(bucket, key), [key]: text }), 'write');
  }

  /** In one write: were it two and the first failed, the settings would be gone. */
  moveItem(from: string, to: string): void {
    this.#change(
      ({ [from]: text, ...bucket }) => (text === undefined ? undefined : { ...without(bucket, to), [to]: text }),
      'move',
    );
  }

  removeItem(key: string): void {
    this.#change((bucket) => (Object.keys(bucket).length > 0 ? without(bucket, key) : undefined), 'remove');
  }

  #settings(): Map<string, Bucket> {
    const { settings } = (this.#stores.widgetSettings.getModel() ?? {}) as { settings?: Record<string, Bucket> };
    return new Map(Object.entries(settings ?? {}));
  }

  /** The other users' settings are written back as they were read. */
  #change(change: (bucket: Bucket) => Bucket | undefined, doing: string): void {
    const user = this.userKey();
    if (user === undefined) return;
    const settings = this.#settings();
    const bucket = change(settings.get(user) ?? {});
    if (!bucket) return;
    const status = this.#stores.widgetSettings.setModel({
      updatedAt: new Date().toISOString(),
      version: 1,
      settings: Object.fromEntries(settings.set(user, bucket)),
    });
    if (status !== SecureStorageConstant.SUCCESS) {
      console.error(`WidgetSettingsPersistence: failed to ${doing} the widget settings:`, status);
    }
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

function without(bucket: Bucket, key: string): Bucket {
  const gone = key.startsWith(WIDGET_SETTINGS_KEY_PREFIX) ? [key, WIDGET_SETTINGS_PERSIST_KEY_PREFIX + key] : [key];
  return Object.fromEntries(Object.entries(bucket).filter(([name]) => !gone.includes(name)));
}
