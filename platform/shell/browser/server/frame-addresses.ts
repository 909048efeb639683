import { addTicket } from '#platform/shell/wire';
import type { SuiteApplication } from '../application.ts';
import type { VirtualView } from '../desktop/view.ts';
import type { AccessKeys, Navigation } from './access-keys.ts';
import type { AddressMap } from './address-map.ts';

/** Where frames go: from real addresses to those of the server, each with the ticket that lets it in. */
export class FrameAddresses {
  readonly #keys: AccessKeys;
  readonly #addressMap: AddressMap;
  readonly #application: SuiteApplication;
  readonly #originOf: (host: string) => string;

  constructor(
    keys: AccessKeys,
    addressMap: AddressMap,
    application: SuiteApplication,
    originOf: (host: string) => string,
  ) {
    this.#keys = keys;
    this.#addressMap = addressMap;
    this.#application = application;
    this.#originOf = originOf;
  }

  /** Nothing for an address that no host may show. */
  forLoad(address: string, partition: string | undefined, navigation: Navigation): string | undefined {
    const location = this.#addressMap.toServer(address, partition);
    if (!location) return undefined;
    return addTicket(
      `${this.#originOf(location.host)}${location.path}`,
      this.#keys.issueTicket(location.host, navigation),
    );
  }

  /** Where the pages are reached that hold a view's rights. */
  trustedOrigins(view: VirtualView): string[] {
    const { rights, partition } = view.options;
    const url = view.url();
    return (rights?.origins ?? []).flatMap((origin) => {
      // Which app's host a file comes from shows in its own path only.
      const isFile = origin.startsWith('file:') && url.startsWith(origin);
      const location = this.#addressMap.toServer(isFile ? url : origin, partition);
      return location ? [this.#originOf(location.host)] : [];
    });
  }

  /**
   * Where a page leads its frame. An address of a registered scheme goes to the application and the frame stays, as it
   * does for any other that is not on the web; only the suite's own pages may lead to its files.
   */
  forNavigation(address: string, partition: string | undefined, navigation: Navigation): string | undefined {
    if (this.#application.openScheme(address)) return undefined;
    const allowed = /^https?:/i.test(address) || (address.startsWith('file:') && navigation.from?.startsWith('file:'));
    return allowed ? this.forLoad(address, partition, navigation) : undefined;
  }
}
