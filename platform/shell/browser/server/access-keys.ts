import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { shellPath } from '#platform/shell/wire';

/** A load of a document in a frame. */
export interface Navigation {
  view: number | undefined;
  /** Whether it is the view's own document, not one framed in it. */
  own: boolean;
  /** The real address of the page that navigates; undefined if the main process does. */
  from: string | undefined;
  /** The part of that address that the real server may see. */
  referrer?: string | undefined;
}

/** The parsed path of a request to another host than the page's own. */
export interface ProxyPath {
  /** The host of the requesting page. */
  host: string;
  /** Proves that the page belongs to this run. */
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

/** The secret of this run and the keys derived from it. Without one of them, the server refuses a request. */
export class AccessKeys {
  readonly secret = randomBytes(24).toString('base64url');
  readonly #tickets = new Map<string, Ticket>();

  isSecret(given: string | null): boolean {
    return given !== null && same(given, this.secret);
  }

  /** Returns the value of a host's cookie. Each host has its own, which isn't valid for other hosts. */
  cookie(host: string): string {
    return this.#sign(`cookie ${host}`);
  }

  isCookie(given: string | undefined, host: string): boolean {
    return given !== undefined && same(given, this.cookie(host));
  }

  /**
   * The key for a view's socket. It is valid for every document in the view's frame, because a frame keeps its first
   * name.
   */
  viewKey(view: number): string {
    return `${view}.${this.#sign(`view ${view}`)}`;
  }

  /** Returns the view that a key belongs to; undefined if it isn't valid. */
  readViewKey(key: string | null | undefined): number | undefined {
    const view = Number.parseInt(key ?? '', 10);
    return same(key ?? '', this.viewKey(view)) ? view : undefined;
  }

  /**
   * The start of the path of proxied requests, which identifies the requesting host: its cookie isn't sent to other
   * hosts.
   */
  proxyPrefix(host: string): string {
    return `${shellPath}via/${host}/${this.#sign(`proxy ${host}`)}/`;
  }

  /** Parses the path of a proxied request; undefined if it isn't valid. */
  readProxyPath(path: string): ProxyPath | undefined {
    const [, host = '', , cookies, rest = ''] =
      /^\/\.tessaro\/via\/([a-z0-9.-]+)\/([\w-]+)\/([io])(\/.*)$/.exec(path) ?? [];
    const prefix = this.proxyPrefix(host);
    return cookies && same(path.slice(0, prefix.length), prefix)
      ? { host, prefix, cookies: cookies === 'i', path: rest }
      : undefined;
  }

  /** Issues a ticket that lets a frame load one document of a host. The response sets the host's cookie. */
  issueTicket(host: string, navigation: Navigation, life = ticketLife): string {
    const now = Date.now();
    for (const [old, { ends }] of this.#tickets) if (ends < now) this.#tickets.delete(old);
    const ticket = randomBytes(18).toString('base64url');
    this.#tickets.set(ticket, { host, navigation, ends: now + life });
    return ticket;
  }

  /** Returns what a ticket was issued for; undefined if it isn't valid. Each can be used once. */
  redeemTicket(given: string | undefined, host: string): Navigation | undefined {
    const ticket = this.#tickets.get(given ?? '');
    if (!ticket || ticket.host !== host || ticket.ends < Date.now()) return undefined;
    this.#tickets.delete(given!);
    return ticket.navigation;
  }

  /** Returns a short hash of a text, the same during this run. */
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
