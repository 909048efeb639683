import { addTicket } from '#platform/shell/wire';
import type { SuiteApplication } from '../application.ts';
import type { VirtualView } from '../desktop/view.ts';
import type { AccessKeys, Navigation } from './access-keys.ts';
import type { AddressMap } from './address-map.ts';

/** Translates the real addresses that frames load to those of the server, each with the ticket that it needs. */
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

  /** Returns the address for a load by the main process; undefined if no host may serve it. */
  forLoad(address: string, partition: string | undefined, navigation: Navigation): string | undefined {
    const location = this.#addressMap.toServer(address, partition);
    if (!location) return undefined;
    return addTicket(
      `${this.#originOf(location.host)}${location.path}`,
      this.#keys.issueTicket(location.host, navigation),
    );
  }

  /** Returns the server's origins for the pages that have a view's rights. */
  trustedOrigins(view: VirtualView): string[] {
    const { rights, partition } = view.options;
    const url = view.url();
    return (rights?.origins ?? []).flatMap((origin) => {
      // For a file, only its full path tells which app's host serves it.
      const isFile = origin.startsWith('file:') && url.startsWith(origin);
      const location = this.#addressMap.toServer(isFile ? url : origin, partition);
      return location ? [this.#originOf(location.host)] : [];
    });
  }

  /**
   * Returns the address for a navigation by a page; undefined if the frame must stay where it is. An address of a
   * registered scheme is passed to the application, and others that aren't on the web are ignored. Only the suite's own
   * pages may open its files.
   */
  forNavigation(address: string, partition: string | undefined, navigation: Navigation): string | undefined {
    if (this.#application.openScheme(address)) return undefined;
    const allowed = /^https?:/i.test(address) || (address.startsWith('file:') && navigation.from?.startsWith('file:'));
    return allowed ? this.forLoad(address, partition, navigation) : undefined;
  }
}
