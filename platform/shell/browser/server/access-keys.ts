import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { shellPath } from '#platform/shell/wire';

/** What brings a frame to a document. */
export interface Navigation {
  view: number | undefined;
  /** Whether it is the view's own document rather than one framed in it. */
  own: boolean;
  /** The real address of the page that leads there; nothing when the main process does. */
  from: string | undefined;
  /** As much of that address as the real server may hear. */
  referrer?: string | undefined;
}

/** The path of a request that goes to another host than its page's, taken apart. */
export interface ProxyPath {
  /** The host whose page asks. */
  host: string;
  /** Shows that the page belongs to this run. */
  prefix: string;
  cookies: boolean;
  /** The path on the real server. */
  path: string;
}

interface Ticket {
  host: string;
  navigation: Navigation;
  ends: number;
}

const ticketLife = 60_000;

/** The secret of this run and what is made from it. Whoever lacks it gets nothing from the server. */
export class AccessKeys {
  readonly secret = randomBytes(24).toString('base64url');
  readonly #tickets = new Map<string, Ticket>();

  isSecret(given: string | null): boolean {
    return given !== null && same(given, this.secret);
  }

  /** Each host has a cookie of its own, so that one host's cookie opens no other. */
  cookie(host: string): string {
    return this.#sign(`cookie ${host}`);
  }

  isCookie(given: string | undefined, host: string): boolean {
    return given !== undefined && same(given, this.cookie(host));
  }

  /** Opens a view's socket, for every document that its frame ever shows: a frame keeps its first name. */
  viewKey(view: number): string {
    return `${view}.${this.#sign(`view ${view}`)}`;
  }

  /** The view that a key opens. */
  readViewKey(key: string | null | undefined): number | undefined {
    const view = Number.parseInt(key ?? '', 10);
    return same(key ?? '', this.viewKey(view)) ? view : undefined;
  }

  /** What a host's pages show when they ask other hosts for pictures, scripts and data: cookies don't go there. */
  proxyPrefix(host: string): string {
    return `${shellPath}via/${host}/${this.#sign(`proxy ${host}`)}/`;
  }

  /** Takes apart the path of a request that came through the proxy. */
  readProxyPath(path: string): ProxyPath | undefined {
    const [, host = '', , cookies, rest = ''] =
      /^\/\.tessaro\/via\/([a-z0-9.-]+)\/([\w-]+)\/([io])(\/.*)$/.exec(path) ?? [];
    const prefix = this.proxyPrefix(host);
    return cookies && same(path.slice(0, prefix.length), prefix)
      ? { host, prefix, cookies: cookies === 'i', path: rest }
      : undefined;
  }

  /** Lets a frame load one document of a host and earn the host's cookie with it. */
  issueTicket(host: string, navigation: Navigation, life = ticketLife): string {
    const now = Date.now();
    for (const [old, { ends }] of this.#tickets) if (ends < now) this.#tickets.delete(old);
    const ticket = randomBytes(18).toString('base64url');
    this.#tickets.set(ticket, { host, navigation, ends: now + life });
    return ticket;
  }

  /** Once. */
  redeemTicket(given: string | undefined, host: string): Navigation | undefined {
    const ticket = this.#tickets.get(given ?? '');
    if (!ticket || ticket.host !== host || ticket.ends < Date.now()) return undefined;
    this.#tickets.delete(given!);
    return ticket.navigation;
  }

  /** A short name for a text, the same during this run. */
  digest(text: string): string {
    return this.#sign(`digest ${text}`);
  }

  #sign(text: string): string {
    return createHmac('sha256', this.secret).update(text).digest('base64url').slice(0, 32);
  }
}

function same(one: string, other: string): boolean {
  const [left, right] = [Buffer.from(one), Buffer.from(other)];
  return left.length === right.length && timingSafeEqual(left, right);
}
