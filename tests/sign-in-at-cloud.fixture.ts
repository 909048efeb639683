import type { CloudConfig } from '#common';
import type { Cloud, User } from '#platform/cloud';

/** Signs a teacher in at the cloud as the suite does, and returns what the suite keeps of that. */
export async function signInAtCloud(cloud: Cloud, user: User): Promise<Record<string, unknown>> {
  const config = cloud.settings.stages!.ohdev as CloudConfig;
  const { OIDC_URL, CLIENT_ID, REDIRECT_URI, API_KEY, WEB_API_KEY, WEB_CLIENT_ID, WEB_REDIRECT_URL } = config;
  const ask = (path: string, query: Record<string, string>, request: RequestInit = {}) =>
    fetch(`${OIDC_URL}/oidc/${path}?${new URLSearchParams(query)}`, { redirect: 'manual', ...request });
  const post = (path: string, headers: Record<string, string>, fields: Record<string, string>) =>
    ask(path, {}, { method: 'POST', headers, body: new URLSearchParams(fields) }).then((answer) => answer.json());

  const app = { client_id: CLIENT_ID, redirect_uri: REDIRECT_URI };
  const question = new URLSearchParams({ response_type: 'code', ...app });
  const { searchParams } = new URL(await cloud.signIn(`${OIDC_URL}/oidc/oauth2/authorize?${question}`, user));
  const [code, device] = [searchParams.get('code')!, searchParams.get('device_id')!];
  const tokens = await post(
    'oauth2/token',
    { 'x-device-id': device },
    { grant_type: 'authorization_code', code, ...app },
  );

  const session = await post('device/code', { 'x-api-key': API_KEY }, { client_id: WEB_CLIENT_ID });
  await ask(
    'device/authorize',
    { user_code: session.user_code, grant_access: 'true' },
    { headers: { 'x-api-key': WEB_API_KEY, authorization: `Bearer ${tokens.id_token}` } },
  );
  const started = await ask(
    'device/idpresponse',
    { response_type: 'code', code: session.device_code, client_id: WEB_CLIENT_ID, redirect_uri: WEB_REDIRECT_URL },
    { headers: { cookie: `x-device-id=${device}` } },
  );
  const cookies = started.headers.getSetCookie().map((cookie) => cookie.split(';')[0]!);
  const cookieNamed = (name: string) => cookies.find((cookie) => cookie.startsWith(`${name}=`))!.slice(name.length + 1);
  return {
    updatedAt: new Date().toISOString(),
    version: 1,
    device_id: device,
    id_token: tokens.id_token,
    access_expires: tokens.expires_in,
    refresh_token: tokens.refresh_token,
    xsrf_token: cookieNamed('XSRF-TOKEN'),
    qvn_session: cookieNamed('qvn:sess'),
    expirationDate: Math.floor(Date.now() / 1000) + cloud.lifetimes.webSession,
  };
}
