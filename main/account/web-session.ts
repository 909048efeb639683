import { type Remover, withoutQueryValues } from '#common';
import type { Cookie, Cookies, Session } from '#platform/shell';
import { configStorage } from '../configuration/index.ts';
import { readSignIn, type SignInRecord } from './sign-in-record.ts';

/**
 * The web session of the signed-in teacher, as it reaches those who need it: hosted web apps get cookies, the Spinner's
 * and Timer's requests to the API get headers.
 */

/** Minutes before its end from which a session is renewed. */
const RENEWAL_MARGIN = 30;

/** Seconds that the cookies last when the session tells no end. */
const USUAL_LIFE = 30 * 24 * 60 * 60;

/** Puts the session into a hosted web app's cookies, for the address that it is about to load. */
export async function setAuthCookies(cookies: Cookies, url: string): Promise<void> {
  try {
    for (const cookie of authCookies(readSignIn(), url)) await cookies.set(cookie);
  } catch (error) {
    console.error('[WebAppWindow] Failed to set auth cookies:', error);
  }
}

/** One cookie for each value that there is. The domains are wide enough for the app's own servers beside the address. */
export function authCookies(signIn: SignInRecord, url: string, now = Date.now()): (Cookie & { url: string })[] {
  const { protocol, hostname } = new URL(url);
  const labels = hostname.split('.');
  const domain = (count: number) => `.${labels.slice(-count).join('.')}`;
  const common = { url, path: '/', secure: protocol === 'https:', sameSite: 'none' as const };
  const expirationDate = signIn.expirationDate ?? now / 1000 + USUAL_LIFE;
  const { xsrf_token = '', qvn_session = '', device_id = '' } = signIn;
  return [
    { ...common, name: 'XSRF-TOKEN', value: xsrf_token, domain: domain(2), httpOnly: false, expirationDate },
    { ...common, name: 'qvn:sess', value: qvn_session, domain: domain(3), httpOnly: true, expirationDate },
    { ...common, name: 'x-device-id', value: device_id, domain: domain(2), httpOnly: false },
  ].filter(({ value }) => value !== '');
}

interface ApiRequests {
  /** Whether a page speaks to the API with the session. The other pages of the shell's session send what they send. */
  needsSession(pageId: number | undefined): boolean;
  /** Starts a new web session, which the sign-in record then holds. */
  authorizeDeskhostBrowser(): Promise<unknown>;
}

/**
 * Adds the session to what some pages ask of the API, and to nothing else. Requests wait while a new session starts, all
 * for the same one.
 */
export function addAuthApiInterceptor(session: Session, pages: ApiRequests): Remover {
  let renewal: Promise<unknown> | undefined;
  const renew = async () => {
    await pages.authorizeDeskhostBrowser().catch((error) => console.error('authorizeDeskhostBrowser error', error));
    renewal = undefined;
  };
  return session.beforeHeaders(async ({ pageId, url }, headers) => {
    if (!pages.needsSession(pageId) || !isForApi(url)) return { ...headers };
    if (!isLasting(readSignIn())) {
      renewal ??= renew();
      await renewal;
    }
    const { xsrf_token, qvn_session } = readSignIn();
    if (!xsrf_token || !qvn_session) return { ...headers };
    console.log('addAuthApiInterceptor cookies added to outgoing api request', withoutQueryValues(url));
    return withHeaders(headers, {
      Authorization: xsrf_token,
      Cookie: `XSRF-TOKEN=${xsrf_token}; qvn:sess=${qvn_session}`,
    });
  });
}

/** Another server whose name only begins like the API's must not get the session. */
function isForApi(url: string): boolean {
  const config = configStorage.getActiveConfig();
  if (!config) {
    console.error('addAuthApiInterceptor: no cloud configuration is active');
    return false;
  }
  const [asked, api] = [new URL(url), new URL(config.API_URL)];
  return asked.origin === api.origin && `${asked.pathname}/`.startsWith(`${api.pathname.replace(/\/+$/, '')}/`);
}

function isLasting({ xsrf_token, qvn_session, expirationDate = 0 }: SignInRecord): boolean {
  const minutesLeft = (expirationDate * 1000 - Date.now()) / 60_000;
  return Boolean(xsrf_token && qvn_session) && minutesLeft > RENEWAL_MARGIN;
}

/** A header that is there under any letter case is replaced, and keeps its spelling. */
function withHeaders(headers: Readonly<Record<string, string>>, added: Record<string, string>): Record<string, string> {
  const result = { ...headers };
  for (const [name, value] of Object.entries(added)) {
    const present = Object.keys(headers).find((other) => other.toLowerCase() === name.toLowerCase());
    result[present ?? name] = value;
  }
  return result;
}
