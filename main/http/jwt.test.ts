import { UnsecuredJWT } from 'jose';
import { expect, test } from 'vitest';
import { decodeJwt, isTokenExpired } from './jwt.ts';

const endingIn = (seconds: number) => new UnsecuredJWT({}).setExpirationTime(Date.now() / 1000 + seconds).encode();

test.each([
  ['expires later is valid', endingIn(200), 0, false],
  ['expires within the margin counts as expired', endingIn(200), 300, true],
  ['has expired isn’t valid', endingIn(-1), 0, true],
  ['has no end date counts as expired', new UnsecuredJWT({}).encode(), 0, true],
  ['can’t be read counts as expired', 'abc', 0, true],
  ['is missing counts as expired', undefined, 0, true],
])('a token that %s', (_, token, margin, expired) => expect(isTokenExpired(token, margin)).toBe(expired));

test('an invalid token has no claims', () => expect(decodeJwt('abc')).toBeNull());
