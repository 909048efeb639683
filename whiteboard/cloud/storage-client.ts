import type { AwsClient } from 'aws4fetch';
import type { CloudStorageSettings } from './cloud-storage-settings.ts';

/** How long a signed address is valid (seconds). */
const expiry = 3600;

/** No folder has more objects than this (a page has up to 1000). Beyond it, the store is repeating itself. */
const maxPages = 1000;

/** Timeout for one page. Other transfers wait for the list. */
const maxListingLength = 30_000;

/** A client for an S3 store, with one set of keys. */
export class StorageClient {
  readonly #settings: CloudStorageSettings;
  readonly #address: string;
  #aws: Promise<AwsClient> | undefined;
  /**
   * How far the store's clock is ahead of this page's (milliseconds). The date of a panel may be years off. It applies to
   * all clients, because each new set of keys comes with a new one.
   */
  static #clockOffset = 0;

  /** Without an address, the client uses the standard one of the region. */
  constructor(settings: CloudStorageSettings, address: string | undefined) {
    const { bucketName, region } = settings;
    this.#settings = settings;
    this.#address = address ? `${address}/${bucketName}` : `https://${bucketName}.s3.${region}.amazonaws.com`;
  }

  /** The keys of all objects in the folder, in the order of the store. */
  async list(): Promise<string[]> {
    const keys: string[] = [];
    let next: string | undefined;
    for (let page = 0; page < maxPages; page++) {
      const answer = await this.#readPage(next);
      keys.push(...textsOf(answer, 'Contents > Key'));
      if (textsOf(answer, 'IsTruncated')[0] !== 'true') return keys;
      next = textsOf(answer, 'NextContinuationToken')[0];
      if (!next) break;
    }
    throw new Error('The list of objects has no end');
  }

  /** Returns a signed address: anybody who has it can do this to the object. */
  async presign(method: 'GET' | 'PUT', key: string): Promise<string> {
    const path = key.split('/').map(encodeURIComponent).join('/');
    const url = `${this.#address}/${path}?X-Amz-Expires=${expiry}`;
    return (await this.#sign(url, { method, aws: { signQuery: true } })).url;
  }

  async #readPage(next: string | undefined, isRepeated = false): Promise<Document> {
    const query = new URLSearchParams({ 'list-type': '2', prefix: this.#settings.prefix });
    if (next) query.set('continuation-token', next);
    const request = await this.#sign(`${this.#address}/?${query}`);
    const response = await fetch(request, { signal: AbortSignal.timeout(maxListingLength) });
    const answer = new DOMParser().parseFromString(await response.text(), 'application/xml');
    const serverTime = Date.parse(textsOf(answer, 'ServerTime')[0] ?? '');
    if (serverTime) StorageClient.#clockOffset = serverTime - Date.now();
    const code = textsOf(answer, 'Code')[0] ?? '';
    // Now the store's time is known.
    if (code === 'RequestTimeTooSkewed' && !isRepeated) return this.#readPage(next, true);
    if (!response.ok) throw new Error(`HTTP status ${response.status} ${code}`);
    if (!answer.querySelector('ListBucketResult')) throw new Error('The answer is no list of objects');
    return answer;
  }

  async #sign(url: string, init: Parameters<AwsClient['sign']>[1] = {}): Promise<Request> {
    this.#aws ??= this.#createClient();
    const time = new Date(Date.now() + StorageClient.#clockOffset).toISOString();
    const datetime = time.replace(/[:-]|\.\d{3}/g, '');
    return (await this.#aws).sign(url, { ...init, aws: { ...init?.aws, datetime } });
  }

  async #createClient(): Promise<AwsClient> {
    const { accessKey, secretKey, sessionToken, region } = this.#settings;
    const { AwsClient } = await import('aws4fetch');
    return new AwsClient({ accessKeyId: accessKey, secretAccessKey: secretKey, sessionToken, region, service: 's3' });
  }
}

function textsOf(answer: Document, selector: string): string[] {
  return Array.from(answer.querySelectorAll(selector), ({ textContent }) => textContent ?? '');
}
