import { randomBytes, randomInt, randomUUID } from 'node:crypto';
import { calculateJwkThumbprint, exportJWK, generateKeyPair, type JWK } from 'jose';
import type { AnalyticsStream, Credentials, Records, User } from './records.ts';

/** The data of a new cloud: its own keys and client ids, one school and two teachers, one in each region. */
export async function firstRecords(): Promise<Records> {
  const [ohdev, frdev] = await Promise.all([signingKey('RS256'), signingKey('ES256')]);
  return {
    version: 1,
    port: randomPort(),
    secret: randomBytes(32).toString('base64url'),
    keys: { ohdev, frdev },
    credentials: { ohdev: newCredentials(), frdev: newCredentials() },
    analytics: { macOS: newStream(), windows: newStream() },
    organization: {
      id: randomUUID(),
      name: 'Brookfield School',
      city: 'Columbus',
      region: 'Ohio',
      postalCode: '43004',
      country: 'US',
      domain: 'brookfield.example',
    },
    users: teachers.map((teacher) => ({ id: randomUUID(), ...teacher })),
    preferences: {},
    interests: [],
    devices: [],
    grants: {},
  };
}

/** Below the range of ports for outgoing connections, so that it is free at the next start too. */
export function randomPort(): number {
  return randomInt(20000, 30000);
}

const teachers: readonly Omit<User, 'id'>[] = [
  {
    email: 'maya.brandt@brookfield.example',
    displayName: 'Maya Brandt',
    firstName: 'Maya',
    lastName: 'Brandt',
    jobTitle: 'Teacher',
    countryCode: 'US',
    languageCode: 'en',
    region: 'us-east-2',
    portrait: { skin: '#e8b48f', hair: '#5a3325', top: '#7d3f98', ground: '#eed3ff', cut: 'long' },
  },
  {
    email: 'elias.moreau@brookfield.example',
    displayName: 'Elias Moreau',
    firstName: 'Elias',
    lastName: 'Moreau',
    jobTitle: 'Teacher',
    countryCode: 'DE',
    languageCode: 'de',
    region: 'eu-central-1',
    portrait: { skin: '#9c6644', hair: '#221a1a', top: '#1573d4', ground: '#cfe6ff', cut: 'short' },
  },
];

async function signingKey(alg: string): Promise<JWK> {
  const { privateKey } = await generateKeyPair(alg, { extractable: true });
  const key = await exportJWK(privateKey);
  return { ...key, alg, use: 'sig', kid: await calculateJwkThumbprint(key) };
}

function newCredentials(): Credentials {
  return {
    clients: { app: letters(26), web: letters(26), whiteboard: letters(26) },
    keys: { app: letters(40), web: letters(40), timer: letters(40), spinner: letters(40) },
    mixpanelToken: randomBytes(16).toString('hex'),
  };
}

function newStream(): AnalyticsStream {
  return { measurementId: `G-${letters(10).toUpperCase()}`, apiSecret: randomBytes(16).toString('base64url') };
}

function letters(length: number): string {
  const alphabet = 'abcdefghijklmnopqrstuvwxyz0123456789';
  return Array.from({ length }, () => alphabet[randomInt(alphabet.length)]).join('');
}
