import { type CloudConfig, Emitter, type Listener } from '#common';
import { type Model, SecureStorage } from '../storage/secure-storage.ts';
import { type ClientConfig, readClientConfig } from './client-config.ts';
import { BUILT_IN_CONFIGS, CLIENT_CONFIG_URLS, DEFAULT_ENVIRONMENT, ofEnvironment } from './environments.ts';

interface ConfigModel {
  environment?: string;
  /** The cloud region that the last sign-in redirect named. */
  region?: string;
  /** The downloaded client configuration, as it came. */
  tessaroConfigs?: unknown;
  /** The address that it came from. */
  tessaroConfigsUrl?: string;
}

/** Remembers the environment, the region and the downloaded configuration, and says which cloud the suite talks to. */
export class ConfigStorage extends SecureStorage {
  readonly #events = new Emitter<{ update: [] }>();

  storageFilePath(): string {
    return 'tessaro-config-storage.data';
  }

  getEnvironment(): string {
    return this.#model().environment ?? DEFAULT_ENVIRONMENT;
  }

  getTessaroConfigUrl(): string | undefined {
    return ofEnvironment(CLIENT_CONFIG_URLS, this.getEnvironment());
  }

  getFirstConfig(): CloudConfig | undefined {
    return this.#configs()[0];
  }

  /** The entry of the stored region. A downloaded list stands in place of the built-in one, also when it lacks the region. */
  getActiveConfig(): CloudConfig | undefined {
    const { region } = this.#model();
    return region === undefined ? undefined : this.#configs().find((entry) => entry.REGION === region);
  }

  override updateModel(patch: Model): string {
    const result = super.updateModel(patch);
    this.#events.emit('update');
    return result;
  }

  on(event: 'update', listener: Listener<[]>): void {
    this.#events.on(event, listener);
  }

  off(event: 'update', listener: Listener<[]>): void {
    this.#events.off(event, listener);
  }

  /**
   * Nothing while none is stored. Nor when the cloud has moved since: where it was, another program may wait for the
   * teacher's tokens.
   */
  getDownloadedConfigs(): ClientConfig | undefined {
    const { tessaroConfigs, tessaroConfigsUrl } = this.#model();
    const hasMoved = tessaroConfigsUrl !== undefined && tessaroConfigsUrl !== this.getTessaroConfigUrl();
    return hasMoved ? undefined : readClientConfig(tessaroConfigs);
  }

  #configs(): readonly CloudConfig[] {
    const stored = this.getDownloadedConfigs() ?? ofEnvironment(BUILT_IN_CONFIGS, this.getEnvironment());
    return stored?.config ?? [];
  }

  #model(): ConfigModel {
    return this.getModel() ?? {};
  }
}

export const configStorage = ConfigStorage.getInstance();
