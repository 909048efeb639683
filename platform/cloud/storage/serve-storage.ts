import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Answer } from '../server/answers.ts';
import { type Call, headersOf } from '../server/call.ts';
import { crossOriginHeaders, preflight } from '../server/cross-origin.ts';
import { meetFailure } from '../server/failures.ts';
import { hasBrokenOff, sendBeside, sendStream } from '../server/streams.ts';
import type { ServiceHost } from '../service-addresses.ts';
import type { Services } from '../services.ts';
import { html } from '../web/markup.ts';
import { maxObjectSize, type StoredObject } from './object-store.ts';
import { type VerifiedRequest, verifyRequest } from './signature.ts';
import { elements, errorAnswer, errorWithStatus, StorageError, xml } from './storage-error.ts';
import { bucketStart, type Folder, findFolder, findSecretKey } from './storage-keys.ts';

/** Maximum length of a key (bytes). */
const maxKeyLength = 1024;
/** Maximum number of keys on one page of a listing. */
const maxKeys = 1000;

/** A verified request, and what it may access. */
interface Allowed {
  readonly request: IncomingMessage;
  readonly response: ServerResponse;
  readonly services: Services;
  readonly folder: Folder;
  readonly verified: VerifiedRequest;
}

type Outcome = Answer | 'answered' | 'silence' | 'hang-up';

/**
 * Serves the storage of the teachers' boards. It supports the part of the S3 protocol that their pages need. Bodies of
 * any size are streamed, not held in memory.
 */
export async function serveStorage(
  request: IncomingMessage,
  response: ServerResponse,
  host: ServiceHost,
  services: Services,
): Promise<void> {
  const { method = 'GET', url: target = '/' } = request;
  const headers = headersOf(request);
  const url = new URL(target, `http://${headers.host}`);
  const origin = { ...host, url, headers };
  for (const [name, value] of Object.entries(crossOriginHeaders(origin, services.places))) {
    response.setHeader(name, value);
  }
  if (method === 'OPTIONS') return sendBeside(request, response, preflight(origin, services.places));

  // Keep the query and the headers out of the log: they contain the keys to a teacher's folder.
  const call: Call = { ...host, method, url: new URL(url.pathname, url), headers: {}, cookies: [], body: '' };
  const seen = services.log.note(call, undefined);
  const answer = async (): Promise<Outcome> => {
    const verified = verifyRequest({ method, target, headers }, (keys) => findSecretKey(keys, services));
    const folder = findFolder(verified, services);
    seen.user = folder.user;
    const failure = await meetFailure(call, folder.user, services);
    if (typeof failure === 'object') return errorWithStatus(failure.status);
    return failure ?? (await serveObjects({ request, response, services, folder, verified }));
  };
  const outcome = await answer().catch((error) => {
    if (hasBrokenOff(request)) return 'hang-up';
    if (!(error instanceof StorageError)) console.error('The store of the local cloud failed:', error);
    return errorAnswer(error instanceof StorageError ? error : new StorageError('InternalError'));
  });
  if (outcome === 'silence') return;
  if (outcome === 'hang-up') return void response.destroy();
  if (outcome !== 'answered') sendBeside(request, response, outcome);
  seen.status = response.statusCode;
}

async function serveObjects(allowed: Allowed): Promise<Outcome> {
  const { request, folder, verified } = allowed;
  const [, bucket = '', key = ''] = /^\/([^/]*)\/?(.*)$/s.exec(verified.path) ?? [];
  if (!bucket.startsWith(bucketStart)) throw new StorageError('NoSuchBucket');
  if (bucket !== folder.bucketName) throw new StorageError('AccessDenied');
  if (verified.region !== folder.region) {
    throw new StorageError('AuthorizationHeaderMalformed', { Region: folder.region });
  }
  if (key === '' && request.method === 'GET') return list(allowed);
  if (!key.startsWith(folder.prefix)) throw new StorageError('AccessDenied');
  if (Buffer.byteLength(key) > maxKeyLength) throw new StorageError('KeyTooLongError');
  if (request.method === 'PUT') return put(allowed, key);
  if (request.method === 'GET' || request.method === 'HEAD') return get(allowed, key);
  throw new StorageError('MethodNotAllowed');
}

async function list({ services, folder, verified }: Allowed): Promise<Answer> {
  const { query } = verified;
  const prefix = query.get('prefix') ?? '';
  if (query.get('list-type') !== '2' || query.has('delimiter')) throw new StorageError('NotImplemented');
  if (!prefix.startsWith(folder.prefix)) throw new StorageError('AccessDenied');
  const wanted = Number(query.get('max-keys') ?? maxKeys);
  if (!(Number.isInteger(wanted) && wanted >= 0)) throw new StorageError('InvalidArgument');
  const token = query.get('continuation-token');
  const after = token === undefined ? (query.get('start-after') ?? '') : Buffer.from(token, 'base64url').toString();
  const all = (await services.objects.list(folder.bucketName, prefix)).filter(({ key }) => key > after);
  const page = all.slice(0, Math.min(wanted, maxKeys));
  const isTruncated = page.length > 0 && page.length < all.length;
  const written = (key: string) => (query.get('encoding-type') === 'url' ? encodeURIComponent(key) : key);
  return xml(
    html`<ListBucketResult xmlns="http://s3.amazonaws.com/doc/2006-03-01/">${elements({
      Name: folder.bucketName,
      Prefix: written(prefix),
      KeyCount: page.length,
      MaxKeys: wanted,
      EncodingType: query.get('encoding-type'),
      IsTruncated: isTruncated,
      ContinuationToken: token,
      NextContinuationToken: isTruncated ? Buffer.from(page.at(-1)!.key).toString('base64url') : undefined,
    })}${page.map(
      (object) =>
        html`<Contents>${elements({
          Key: written(object.key),
          LastModified: new Date(object.modifiedAt).toISOString(),
          ETag: tagOf(object),
          Size: object.size,
          StorageClass: 'STANDARD',
        })}</Contents>`,
    )}</ListBucketResult>`,
  );
}

async function put({ request, services, folder, verified }: Allowed, key: string): Promise<Answer> {
  if (!isUsable(key)) throw new StorageError('InvalidArgument');
  const length = Number(request.headers['content-length'] ?? Number.NaN);
  if (Number.isNaN(length)) throw new StorageError('MissingContentLength');
  if (length > maxObjectSize) throw new StorageError('EntityTooLarge');
  const digest = request.headers['content-md5'];
  const object = await services.objects.write({ bucket: folder.bucketName, key }, request, ({ size, md5, sha256 }) => {
    if (size !== length) throw new StorageError('IncompleteBody');
    if (verified.bodyHash !== undefined && verified.bodyHash !== sha256) {
      throw new StorageError('XAmzContentSHA256Mismatch');
    }
    if (digest !== undefined && digest !== Buffer.from(md5, 'hex').toString('base64')) {
      throw new StorageError('BadDigest');
    }
  });
  return { status: 200, headers: { ETag: tagOf(object) } };
}

async function get({ request, response, services, folder }: Allowed, key: string): Promise<Outcome> {
  const found = await services.objects.read({ bucket: folder.bucketName, key });
  if (!found) throw new StorageError('NoSuchKey', { Key: key });
  await sendStream(request, response, found.content, {
    'Content-Type': 'binary/octet-stream',
    'Content-Length': found.object.size,
    'Last-Modified': new Date(found.object.modifiedAt).toUTCString(),
    ETag: tagOf(found.object),
  });
  return 'answered';
}

/** Whether a key can be used: XML can't contain control characters, and browsers resolve `.` and `..` in addresses. */
function isUsable(key: string): boolean {
  return !/[\p{Cc}\ufffe\uffff]/u.test(key) && !key.split('/').some((part) => part === '.' || part === '..');
}

function tagOf({ md5 }: StoredObject): string {
  return `"${md5}"`;
}
