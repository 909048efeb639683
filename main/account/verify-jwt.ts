import { compactVerify, createLocalJWKSet, decodeProtectedHeader, type JSONWebKeySet, type JWTPayload } from 'jose';
import type { CloudConfig } from '#common';
import { decodeJwt, httpClient } from '../http/index.ts';
import { requireActiveConfig } from './active-config.ts';

/** Asymmetric algorithms, with which only the issuer can sign. Tokens with any other algorithm are refused. */
const ALGORITHMS = ['RS256', 'RS384', 'RS512', 'PS256', 'PS384', 'PS512', 'ES256', 'ES384', 'ES512', 'EdDSA'];

/**
 * Returns a token's claims if one of the account's issuers has signed it, and throws otherwise. Doesn't check when it
 * expires.
 */
export async function verifyJwt(token: string, config: CloudConfig = requireActiveConfig()): Promise<JWTPayload> {
  const claims = decodeJwt(token);
  if (!claims) throw new Error('Invalid token');
  const { iss } = claims;
  if (!iss) throw new Error('No issuer provided in the payload');
  if (!config.ISS_URLS.includes(iss)) throw new Error('The issuer is not one of the account’s');
  if (!decodeProtectedHeader(token).kid) throw new Error('The token names no key');
  const { body } = await httpClient.request<JSONWebKeySet>({ baseUrl: iss, path: '/.well-known/jwks.json' });
  await compactVerify(token, createLocalJWKSet(body ?? { keys: [] }), { algorithms: ALGORITHMS });
  return claims;
}
