import { randomUUID } from 'node:crypto';
import { arch, type as systemName, version } from 'node:os';
import { system } from 'systeminformation';
import { shell } from '#platform/shell';
import { getConfig, type IdentityManager, type TelemetryConfiguration } from '../account/index.ts';
import { deploymentSettings } from '../configuration/index.ts';
import { settingsStore } from '../storage/index.ts';
import type { VersionManager } from '../versions/index.ts';
import { initTelemetryGenerator, telemetryGenerator } from './telemetry-generator.ts';
import { TelemetryGoogleAnalytics } from './telemetry-google-analytics.ts';
import { TelemetryHub } from './telemetry-hub.ts';

const SERVICE = 'GOOGLE_ANALYTICS';
const CLIENT_ID = 'DISTINCT_IDENTIFIER';

/**
 * Sets up usage events as the cloud configures them, and keeps the properties that are sent with each event up to date.
 */
export class TelemetryManager {
  readonly #hub = new TelemetryHub();
  readonly #versionManager: VersionManager;
  readonly #identityManager: IdentityManager;
  #transport: TelemetryGoogleAnalytics | undefined;
  #userId: string | undefined;
  #panelProductName = 'none';

  constructor(versionManager: VersionManager, identityManager: IdentityManager) {
    this.#versionManager = versionManager;
    this.#identityManager = identityManager;
    // Without a transport, the events of all processes are dropped here.
    initTelemetryGenerator(this.#hub);
  }

  async initialize(): Promise<void> {
    this.#transport = await createTransport();
    if (!this.#transport) return;
    this.#transport.registerIpcEventListener(this.#hub);
    telemetryGenerator.setClientId(this.getDistinctId());
    this.updateUserContext(this.#identityManager.isSignIn());
    const name = { win32: 'Windows', darwin: 'MacOS', linux: systemName() }[shell().platform];
    telemetryGenerator.addSuperProperty('Product Version', `${name}-${this.#versionManager.getVersions().app}`);
    telemetryGenerator.addSuperProperty('OS Version', version());
    telemetryGenerator.addSuperProperty('OS Arch', arch());
    telemetryGenerator.addSuperProperty('Panel Product Name', this.#panelProductName);
    telemetryGenerator.addSuperProperty('Manufacturer', (await system()).manufacturer);
  }

  /** Sends the waiting events. */
  async release(): Promise<void> {
    this.#transport?.unregisterIpcEventListener(this.#hub);
    await this.#transport?.stop();
    this.#transport = undefined;
  }

  updateUserContext(signedIn: boolean): void {
    this.#userId = signedIn ? this.#identityManager.getUnifiedUserId() : undefined;
    if (signedIn && this.#userId === undefined) {
      console.warn('Telemetry user ID was not set because persisted identity sources are missing or inconsistent.');
    }
    telemetryGenerator.addSuperProperty('Signed In', this.#userId !== undefined);
    telemetryGenerator.setUserId(this.#userId);
  }

  /** Records the panel that was attached last. */
  showPanel(productShortName = 'none'): void {
    this.#panelProductName = productShortName;
    telemetryGenerator.addSuperProperty('Panel Product Name', productShortName);
  }

  /** An id of this installation that stays the same in all runs. */
  getDistinctId(): string {
    const stored = settingsStore.get(CLIENT_ID);
    if (typeof stored === 'string') return stored;
    const made = randomUUID();
    settingsStore.set(CLIENT_ID, made);
    return made;
  }
}

/** Returns undefined if the cloud wants no events, or if there is no collection host. */
async function createTransport(): Promise<TelemetryGoogleAnalytics | undefined> {
  const { analyticsUrl: baseUrl } = deploymentSettings();
  const config = baseUrl === undefined ? undefined : await readConfig();
  const { implementation = 'unknown', measurementId, apiSecret, blacklistedEvents } = config ?? {};
  if (!implementation.includes(SERVICE) || !measurementId || !apiSecret || !baseUrl) {
    console.log(`TelemetryManager: Google Analytics was not initialized (implementation=${implementation})`);
    return undefined;
  }
  const transport = new TelemetryGoogleAnalytics({ measurementId, apiSecret, baseUrl });
  transport.setBlacklistedEvents(blacklistedEvents);
  return transport;
}

async function readConfig(): Promise<TelemetryConfiguration | undefined> {
  try {
    return await getConfig();
  } catch (error) {
    console.error('TelemetryManager: Failed to fetch telemetry config from backend.', error);
    return undefined;
  }
}
