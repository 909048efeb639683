import { addTicket } from '#platform/shell/wire';
import type { DeskApplication } from '../application.ts';
import type { DeskView } from '../desk/view.ts';
import type { Entry, Keys } from './keys.ts';
import type { Locations } from './locations.ts';

/** Where frames go: from real addresses to those of the server, each with the ticket that lets it in. */
export class Ways {
  readonly #keys: Keys;
  readonly #locations: Locations;
  readonly #application: DeskApplication;
  readonly #originOf: (host: string) => string;

  constructor(keys: Keys, locations: Locations, application: DeskApplication, originOf: (host: string) => string) {
    this.#keys = keys;
    this.#locations = locations;
    this.#application = application;
    this.#originOf = originOf;
  }

  /** Nothing for an address that no host may show. */
  enter(address: string, partition: string | undefined, entry: Entry): string | undefined {
    const location = this.#locations.toServer(address, partition);
    if (!location) return undefined;
    return addTicket(`${this.#originOf(location.host)}${location.path}`, this.#keys.issueTicket(location.host, entry));
  }

  /** Where the pages are reached that hold a view's rights. */
  trustedIn(view: DeskView): string[] {
    const { rights, partition } = view.options;
    const url = view.url();
    return (rights?.origins ?? []).flatMap((origin) => {
      // Which app's host a file comes from shows in its own path only.
      const isFile = origin.startsWith('file:') && url.startsWith(origin);
      const location = this.#locations.toServer(isFile ? url : origin, partition);
      return location ? [this.#originOf(location.host)] : [];
    });
  }

  /**
   * Where a page leads its frame. An address of a registered scheme goes to the application and the frame stays, as it
   * does for any other that is not on the web; only the suite's own pages may lead to its files.
   */
  follow(address: string, partition: string | undefined, entry: Entry): string | undefined {
    if (this.#application.openScheme(address)) return undefined;
    const allowed = /^https?:/i.test(address) || (address.startsWith('file:') && entry.from?.startsWith('file:'));
    return allowed ? this.enter(address, partition, entry) : undefined;
  }
}
