import { UnsecuredJWT } from 'jose';
import { expect, test } from 'vitest';
import { decodeJwt, isTokenExpired } from './jwt.ts';

const endingIn = (seconds: number) => new UnsecuredJWT({}).setExpirationTime(Date.now() / 1000 + seconds).encode();

test.each([
  ['ends later', endingIn(200), 0, false],
  ['ends within the margin', endingIn(200), 300, true],
  ['has ended', endingIn(-1), 0, true],
  ['tells no end', new UnsecuredJWT({}).encode(), 0, true],
  ['is no token', 'abc', 0, true],
  ['is missing', undefined, 0, true],
])('a token that %s', (_, token, margin, expired) => expect(isTokenExpired(token, margin)).toBe(expired));

test('what is no token has no claims', () => expect(decodeJwt('abc')).toBeNull());
