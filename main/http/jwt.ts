import { decodeJwt as decode, type JWTPayload } from 'jose';

/** Reads a token's claims without checking its signature. */
export function decodeJwt(token: string | undefined): JWTPayload | null {
  try {
    return decode(token ?? '');
  } catch {
    return null;
  }
}

/**
 * Whether a token expires within `margin` seconds. One that can't be read, or has no expiry date, counts as expired.
 */
export function isTokenExpired(token: string | undefined, margin = 0): boolean {
  const { exp } = decodeJwt(token) ?? {};
  return !exp || Date.now() / 1000 > exp - margin;
}
