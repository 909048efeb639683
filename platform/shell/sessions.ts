import type { Remover, Source } from '#common';

export interface Cookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  secure: boolean;
  httpOnly: boolean;
  /** Seconds since 1970; without it the cookie ends with the suite. */
  expirationDate?: number;
  sameSite?: 'strict' | 'lax' | 'none';
}

export interface CookieFilter {
  url?: string;
  name?: string;
  domain?: string;
}

export type CookiesEvents = {
  changed: [cookie: Cookie, removed: boolean];
};

export interface Cookies extends Source<CookiesEvents> {
  get(filter: CookieFilter): Promise<readonly Cookie[]>;
  set(cookie: Partial<Cookie> & { url: string; name: string; value: string }): Promise<void>;
  remove(url: string, name: string): Promise<void>;
}

export interface OutgoingRequest {
  /** The real address. */
  url: string;
  method: string;
  /** The address of the view's own document, the top page of the request. */
  topUrl: string;
  /** The page that asks, by the identity of its view. */
  pageId: number | undefined;
  kind: 'document' | 'frame' | 'other';
}

/** Nothing lets the request pass; another address sends it there; `cancel` refuses it. */
export type RequestDecision = { redirect: string } | { cancel: true } | undefined;

export interface DisplayMediaRequest {
  pageId: number;
  url: string;
  audio: boolean;
  video: boolean;
}

/** One cookie store and the hooks on the requests of its pages. A hook that is set replaces the one before. */
export interface Session {
  readonly partition: string | undefined;
  readonly cookies: Cookies;
  beforeRequest(hook: (request: OutgoingRequest) => RequestDecision | Promise<RequestDecision>): Remover;
  /** May wait, and answers the headers to send. */
  beforeHeaders(
    hook: (
      request: OutgoingRequest,
      headers: Readonly<Record<string, string>>,
    ) => Record<string, string> | Promise<Record<string, string>>,
  ): Remover;
  onPermissionCheck(check: (permission: string, url: string) => boolean): Remover;
  onPermissionRequest(decide: (permission: string, url: string) => boolean | Promise<boolean>): Remover;
  /**
   * Answers with the id of a capture source, or nothing to refuse. Whoever sets it decides alone: a page's wish to see the
   * screen is then no permission request.
   */
  onDisplayMediaRequest(pick: (request: DisplayMediaRequest) => Promise<string | undefined>): Remover;
  clearStorage(): Promise<void>;
}

export interface Sessions {
  readonly default: Session;
  partition(name: string): Session;
}
