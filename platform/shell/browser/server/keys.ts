import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

interface Ticket {
  host: string;
  view: number;
  ends: number;
}

const ticketLife = 60_000;

/** The secret of this run and what is made from it. Whoever lacks it gets nothing from the server. */
export class Keys {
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

  /** Opens a view's socket, for every document of one load. */
  viewKey(view: number, load: number): string {
    return `${view}.${load}.${this.#sign(`view ${view} ${load}`)}`;
  }

  /** The view and load that a key opens. */
  readViewKey(key: string | null): { view: number; load: number } | undefined {
    const [view, load] = (key ?? '').split('.').map(Number);
    return view && load && same(key!, this.viewKey(view, load)) ? { view, load } : undefined;
  }

  /** What a host's pages show when they ask other hosts for pictures, scripts and data: cookies don't go there. */
  passage(host: string): string {
    return this.#sign(`passage ${host}`);
  }

  isPassage(given: string, host: string): boolean {
    return same(given, this.passage(host));
  }

  /** Lets a view's frame load one document of a host and earn the host's cookie with it. */
  issueTicket(host: string, view: number): string {
    const now = Date.now();
    for (const [old, { ends }] of this.#tickets) if (ends < now) this.#tickets.delete(old);
    const ticket = randomBytes(18).toString('base64url');
    this.#tickets.set(ticket, { host, view, ends: now + ticketLife });
    return ticket;
  }

  /** The ticket's view, once. */
  redeemTicket(given: string | null, host: string): number | undefined {
    const ticket = given === null ? undefined : this.#tickets.get(given);
    if (!ticket || ticket.host !== host || ticket.ends < Date.now()) return undefined;
    this.#tickets.delete(given!);
    return ticket.view;
  }

  #sign(text: string): string {
    return createHmac('sha256', this.secret).update(text).digest('base64url').slice(0, 32);
  }
}

function same(one: string, other: string): boolean {
  const [left, right] = [Buffer.from(one), Buffer.from(other)];
  return left.length === right.length && timingSafeEqual(left, right);
}
