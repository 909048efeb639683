/*
 * Checks how channel tokens are issued, judged and signed, using real keys and a fake clock. One
 * token, issued at second 1000 with a lifetime of 60 seconds, is shared by most tests, which vary
 * the time, the token's text or the channel's binding around it. Tests that change the clock or
 * the binding therefore have to put it back.
 */
import { jwtVerify } from 'jose';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { ChannelAuth, ChannelJwt, type ChannelTokenClaims, prepareSigningKeys, WebCryptoAdapter } from '#hub';

const binding = {
  channelId: 'dice-1',
  localDomain: 'http://localhost',
  remoteDomain: 'https://dice.example',
  transportType: 'deskhost',
  encrypted: true,
  capabilities: ['synced-store.persist'],
};
const crypto = new WebCryptoAdapter();
let auth: ChannelAuth;
let token: string;

beforeAll(async () => {
  auth = new ChannelAuth(crypto);
  auth.init(binding);
  // Only `Date` is faked, so that real timers keep running. The clock reads 1,000,000 ms, which is
  // second 1000, so the token's `exp` is 1060.
  vi.useFakeTimers({ toFake: ['Date'], now: 1_000_000 });
  token = await auth.generateRemoteToken();
});
afterEach(() => void vi.setSystemTime(1_000_000));

/** Returns the token with other claims and the old signature. */
function forge(claims: Partial<ChannelTokenClaims>): string {
  const [header, , signature] = token.split('.');
  // The signature was made over the old payload, so it no longer fits once a claim differs.
  const payload = Buffer.from(JSON.stringify({ ...ChannelJwt.readToken(token), ...claims })).toString('base64url');
  return `${header}.${payload}.${signature}`;
}

test('a token can be verified by a standard JWT library', async () => {
  const adapter = new WebCryptoAdapter();
  const keys = await adapter.generateJwtKeyPair();
  const signed = await adapter.signJwt(JSON.stringify({ channelId: 'dice-1', exp: 5_000_000_000 }), keys.signingHandle);
  const { payload, protectedHeader } = await jwtVerify(signed, keys.verifyingHandle as CryptoKey);
  expect([payload.channelId, protectedHeader]).toEqual(['dice-1', { alg: 'RS256', typ: 'JWT' }]);
  // Comparing entries rather than an object also pins the order of the claims.
  expect(Object.entries(ChannelJwt.readToken(token))).toEqual([
    ['channelId', 'dice-1'],
    ['hostDomain', 'http://localhost'],
    ['clientDomain', 'https://dice.example'],
    ['transportType', 'deskhost'],
    ['encrypted', true],
    ['capabilities', ['synced-store.persist']],
    ['exp', 1060],
  ]);
});

// The tokens are given as functions because the table is built before `beforeAll` has set `token`.
// At 60,999 ms the clock is at 1060.999, rounded down to 1060, which isn't past `exp`; at 61,000
// ms it is 1061, and the token is expired.
test.each<[string, () => string, number, string]>([
  ["a channel's own token is valid", () => token, 0, 'valid'],
  ['a token is still valid in its last second', () => token, 60_999, 'valid'],
  ['a token is expired one second later', () => token, 61_000, 'expired'],
  ['a token altered for another channel is invalid', () => forge({ channelId: 'dice-2' }), 0, 'invalid'],
  ['a token with an extended lifetime is invalid', () => forge({ exp: 9999 }), 0, 'invalid'],
  ['an expired token with altered claims counts as expired', () => forge({ exp: 1 }), 0, 'expired'],
  ['a token without a signature is invalid', () => token.split('.').slice(0, 2).join('.'), 0, 'invalid'],
  ["a text that isn't a token is invalid", () => 'nonsense', 0, 'invalid'],
])('%s', async (_, given, later, verdict) => {
  vi.setSystemTime(1_000_000 + later);
  expect(await auth.classifyRemoteToken(given())).toBe(verdict);
});

test.each([
  ['a token is invalid for another channel', { channelId: 'dice-2' }, 'invalid'],
  ['a token is invalid for another peer', { remoteDomain: 'https://other.example' }, 'invalid'],
  ['a token is invalid for another transport', { transportType: 'direct' }, 'invalid'],
  ['a token is invalid for an unencrypted channel', { encrypted: false }, 'invalid'],
  ['a token is valid for other capabilities', { capabilities: [] }, 'valid'],
])('%s with the same signing keys', async (_, change, verdict) => {
  // Binding again keeps the signing keys, so the signature still fits and the comparison of claims
  // alone decides the verdict.
  auth.init({ ...binding, ...change });
  expect(await auth.classifyRemoteToken(token)).toBe(verdict);
  auth.init(binding);
});

test('each channel signs its tokens with its own keys', async () => {
  const reopened = new ChannelAuth(crypto);
  reopened.init(binding);
  // The new object has the same binding but hasn't issued a token, so it has no keys with which to
  // verify one.
  expect(await reopened.classifyRemoteToken(token)).toBe('invalid');
});

test('one key pair is generated in advance, and no two channels share a pair', async () => {
  const counting = new WebCryptoAdapter();
  const generate = vi.spyOn(counting, 'generateJwtKeyPair');
  await prepareSigningKeys(counting);
  const [first, second] = [new ChannelAuth(counting), new ChannelAuth(counting)];
  first.init(binding);
  second.init(binding);
  const [issued] = await Promise.all([first.generateRemoteToken(), second.generateRemoteToken()]);
  // Both channels have the same binding, so only the difference in keys can make this token
  // invalid.
  expect(await second.classifyRemoteToken(issued)).toBe('invalid');
  await prepareSigningKeys(counting);
  // The first pair is the prepared one, taken by `first`. The second is made for `second`, which
  // finds no spare, and the third is the new spare that both would prepare but only one creates.
  // The last `prepareSigningKeys` call just waits for that spare.
  expect(generate).toHaveBeenCalledTimes(3);
});
