import type { Remover, Source } from '#common';

export interface Cookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  secure: boolean;
  httpOnly: boolean;
  /** Seconds since 1970; undefined for a session cookie, which is lost when the suite ends. */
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
  /** The address of the view's own document. */
  topUrl: string;
  /** The id of the requesting page's view. */
  pageId: number | undefined;
  kind: 'document' | 'frame' | 'other';
}

/** Undefined allows the request, `redirect` sends it to another address, and `cancel` refuses it. */
export type RequestDecision = { redirect: string } | { cancel: true } | undefined;

export interface DisplayMediaRequest {
  pageId: number;
  url: string;
  audio: boolean;
  video: boolean;
}

/** One cookie store and the hooks on its pages' requests. Setting a hook replaces the previous one. */
export interface Session {
  readonly partition: string | undefined;
  readonly cookies: Cookies;
  beforeRequest(hook: (request: OutgoingRequest) => RequestDecision | Promise<RequestDecision>): Remover;
  /** Sets the hook that returns the headers to send. It may be asynchronous. */
  beforeHeaders(
    hook: (
      request: OutgoingRequest,
      headers: Readonly<Record<string, string>>,
    ) => Record<string, string> | Promise<Record<string, string>>,
  ): Remover;
  onPermissionCheck(check: (permission: string, url: string) => boolean): Remover;
  onPermissionRequest(decide: (permission: string, url: string) => boolean | Promise<boolean>): Remover;
  /**
   * Sets the function that chooses what a page may capture: it returns the id of a capture source, or undefined to
   * refuse. While it is set, a page's request to capture the screen doesn't go to the permission hooks.
   */
  onDisplayMediaRequest(pick: (request: DisplayMediaRequest) => Promise<string | undefined>): Remover;
}

export interface Sessions {
  readonly default: Session;
  partition(name: string): Session;
}
