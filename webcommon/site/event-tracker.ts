import { getConfigValue, type TrackerService } from '#webcommon/portal';

/**
 * Sends each event in a separate request without waiting for the response. The last events of a closing page are sent,
 * too.
 */
export class EventTracker implements TrackerService {
  readonly #address: string;
  #token = '';
  #properties: Readonly<Record<string, unknown>> = {};
  #visitor = crypto.randomUUID() as string;
  #isOn = true;

  constructor(address: string) {
    this.#address = address;
  }

  initialize({ token, appName }: { token: string; appName: string }): void {
    this.#token = token;
    // An app on its own site can't be recognised by its path.
    this.updateAppName(getConfigValue('CURRENT_APP') || appName);
  }

  track(event: string, properties: Readonly<Record<string, unknown>>): void {
    if (!this.#isOn) return;
    const standing = { token: this.#token, distinct_id: this.#visitor, time: Date.now(), ...this.#properties };
    navigator.sendBeacon(this.#address, JSON.stringify({ event, properties: { ...standing, ...properties } }));
  }

  identifyUser({ userId, organization }: { userId: string; organization: string }): void {
    this.#visitor = userId;
    this.addSuperProperty('Organization', organization);
  }

  addSuperProperty(name: string, value: unknown): void {
    this.#properties = { ...this.#properties, [name]: value };
  }

  removeSuperProperty(name: string): void {
    const { [name]: _, ...others } = this.#properties;
    this.#properties = others;
  }

  updateAppName(name: string): void {
    this.addSuperProperty('App Name', name);
  }

  optInTracking(): void {
    this.#isOn = true;
  }

  optOutTracking(): void {
    this.#isOn = false;
  }

  clearUser(): void {
    this.#visitor = crypto.randomUUID();
    this.#properties = { 'App Name': this.#properties['App Name'] };
  }
}
