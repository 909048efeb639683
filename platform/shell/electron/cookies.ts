/*
 * Reads, writes and removes cookies through Electron, and translates them between Electron's form
 * and the suite's. Each method reaches the system's store through the same getter. `sameSite` has
 * to be converted in both directions, because Electron says `no_restriction` where the suite says
 * `none`. Changes are passed on as events only after `listen`.
 */
import type { Cookie as SystemCookie, Cookies as SystemCookies } from 'electron';
import { Emitter } from '#common';
import type { Cookie, CookieFilter, Cookies, CookiesEvents } from '#platform/shell';

/** Adapts Electron's cookies to the suite's interface. */
export class SessionCookies extends Emitter<CookiesEvents> implements Cookies {
  readonly #find: () => SystemCookies;

  constructor(find: () => SystemCookies) {
    super();
    this.#find = find;
  }

  /** To be called once the application is ready. */
  listen(): void {
    this.#native.on('changed', (_event, cookie, _cause, removed) => this.emit('changed', fromSystem(cookie), removed));
  }

  /**
   * Asks `#find` at each use and keeps nothing, so constructing this object doesn't touch Electron
   * yet.
   */
  get #native(): SystemCookies {
    return this.#find();
  }

  async get(filter: CookieFilter): Promise<readonly Cookie[]> {
    return (await this.#native.get(filter)).map(fromSystem);
  }

  set({ sameSite, ...cookie }: Parameters<Cookies['set']>[0]): Promise<void> {
    // Chromium refuses cookies for other sites that aren't secure, as those of a server without encryption.
    const none = cookie.secure ? 'no_restriction' : 'lax';
    // A cookie set with `none` but without `secure` is therefore stored as `lax`. A missing value
    // stays missing.
    const site = sameSite === 'none' ? none : sameSite;
    return this.#native.set({ ...cookie, ...(site && { sameSite: site }) });
  }

  remove(url: string, name: string): Promise<void> {
    return this.#native.remove(url, name);
  }
}

function fromSystem({
  sameSite,
  domain = '',
  path = '/',
  secure = false,
  httpOnly = false,
  ...cookie
}: SystemCookie): Cookie {
  // Fields are picked by name, so whatever else Electron reports is dropped.
  const { name, value, expirationDate } = cookie;
  return {
    name,
    value,
    domain,
    path,
    secure,
    httpOnly,
    ...(expirationDate !== undefined && { expirationDate }),
    ...(sameSite !== 'unspecified' && { sameSite: sameSite === 'no_restriction' ? 'none' : sameSite }),
  };
}
