import { randomInt } from 'node:crypto';
import type { PageSettings, StorageAccess } from '#common';
import { derive, findUser, sameText, userOfWhiteboard } from '../identity/visitor.ts';
import { json, problem } from '../server/answers.ts';
import type { Region } from '../service-addresses.ts';
import type { Handler, Services } from '../services.ts';
import type { VerifiedRequest } from './signature.ts';
import { StorageError } from './storage-error.ts';

/** The content of a session token. The cloud signs it, so it doesn't need to store any keys. */
interface Token {
  readonly user: string;
  readonly accessKey: string;
  readonly expiresAt: number;
}

/** The folder that keys give access to. */
export interface Folder {
  readonly bucketName: string;
  readonly prefix: string;
  readonly region: Region;
  readonly user: string;
}

/** The names of all buckets begin with this. */
export const bucketStart = 'whiteboards-';

/** Issues keys for the folder of the user who is signed in at the whiteboard. */
export const giveStorageAccess: Handler = (call, services) => {
  const user = userOfWhiteboard(call, services);
  if (!user) return problem(401, 'quilvane.storage.signed.out', 'Nobody is signed in');
  const expiresAt = Date.now() + services.lifetimes.storageKeys * 1000;
  const accessKey = Array.from({ length: 20 }, () => String.fromCharCode(65 + randomInt(26))).join('');
  const text = Buffer.from(JSON.stringify({ user: user.id, accessKey, expiresAt } satisfies Token)).toString(
    'base64url',
  );
  const sessionToken = `${text}.${signatureOf(text, services)}`;
  const { region, bucketName, prefix } = folderOf(user);
  const access: StorageAccess = {
    region,
    bucketName,
    prefix,
    accessKey,
    secretKey: secretKeyOf(sessionToken, services),
    sessionToken,
    expiresAt,
  };
  return json(access);
};

export const pageSettings: Handler = (_call, { places }) =>
  json({ storageAddress: places.central('storage') } satisfies PageSettings);

/** Returns the secret key that belongs to these keys. Only their owner and the cloud know it. */
export function findSecretKey(
  { accessKey, sessionToken }: Pick<VerifiedRequest, 'accessKey' | 'sessionToken'>,
  services: Pick<Services, 'file'>,
): string {
  if (sessionToken === undefined) throw new StorageError('InvalidAccessKeyId');
  const token = readToken(sessionToken, services);
  if (token.accessKey !== accessKey) throw new StorageError('InvalidAccessKeyId');
  if (token.expiresAt <= Date.now()) throw new StorageError('ExpiredToken');
  return secretKeyOf(sessionToken, services);
}

/** Returns the folder that a request's keys give access to. Throws if the teacher's account doesn't exist any more. */
export function findFolder({ sessionToken }: Pick<VerifiedRequest, 'sessionToken'>, services: Services): Folder {
  const user = findUser(services, readToken(sessionToken, services).user);
  if (!user) throw new StorageError('InvalidAccessKeyId');
  return folderOf(user);
}

function folderOf({ id, region }: { id: string; region: Region }): Folder {
  return { bucketName: `${bucketStart}${region}`, prefix: `${id}/`, region, user: id };
}

function readToken(sessionToken = '', services: Pick<Services, 'file'>): Token {
  const [text = '', signature = ''] = sessionToken.split('.');
  if (!sameText(signature, signatureOf(text, services))) throw new StorageError('InvalidToken');
  return JSON.parse(Buffer.from(text, 'base64url').toString());
}

function signatureOf(text: string, { file }: Pick<Services, 'file'>): string {
  return derive(file.records.secret, `storage token ${text}`);
}

function secretKeyOf(sessionToken: string, { file }: Pick<Services, 'file'>): string {
  return derive(file.records.secret, `storage key ${sessionToken}`);
}
