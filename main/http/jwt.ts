import { decodeJwt as decode, type JWTPayload } from 'jose';

/** What a token says of itself. Nobody has checked it. */
export function decodeJwt(token: string | undefined): JWTPayload | null {
  try {
    return decode(token ?? '');
  } catch {
    return null;
  }
}

/** Whether a token ends within `margin` seconds. One that can't be read, or tells no end, counts as expired. */
export function isTokenExpired(token: string | undefined, margin = 0): boolean {
  const { exp } = decodeJwt(token) ?? {};
  return !exp || Date.now() / 1000 > exp - margin;
}
