import { sumPart } from './crc32.ts';
import { hashWorker, isReadHere, partLength } from './hash-remote.ts';
import { bytesOf } from './pieces.ts';

/**
 * Zip archives as blobs. Stored entries stay on the disk while they are read and written, so a video needs no memory.
 * Only compressed entries are loaded. Archives of more than four gigabytes have another format, which isn't supported.
 */
export interface ZipEntry {
  readonly name: string;
  /** Unpacked size in bytes, as the archive says. */
  readonly size: number;
  readonly isPacked: boolean;
  /** Rejects if the size differs from what the archive says. */
  open(): Promise<Blob>;
}

export interface NewZipEntry {
  readonly name: string;
  readonly content: Blob;
  /** Left out for formats that are compressed already, such as pictures, sounds and videos. */
  readonly isToBePacked?: boolean;
}

const signatures = { entry: 0x04034b50, listed: 0x02014b50, end: 0x06054b50 };
const lengths = { entry: 30, listed: 46, end: 22 };
const maxCommentLength = 0xffff;
const maxListLength = 16 * 2 ** 20;

const stored = 0;
const packed = 8;
const namesAreUtf8 = 0x800;
/** The first day of 1980, since nothing uses the date of an entry. */
const noDate = 0x21;

/** Checksums of files that were written before: the same file often goes into many archives. */
const checksums = new WeakMap<Blob, number>();

export async function writeZip(entries: Iterable<NewZipEntry>): Promise<Blob> {
  const parts: BlobPart[] = [];
  const list: Uint8Array<ArrayBuffer>[] = [];
  let offset = 0;
  for (const { name, content, isToBePacked = false } of entries) {
    const body = isToBePacked ? await pass(content, new CompressionStream('deflate-raw')) : content;
    const fields = headerFields(isToBePacked, await checksumOf(content), body.size, content.size);
    const letters = new TextEncoder().encode(name);
    parts.push(...record(signatures.entry, lengths.entry, fields, letters), body);
    const listed = record(signatures.listed, lengths.listed, fields, letters, offset);
    list.push(...listed);
    offset += lengths.entry + letters.length + body.size;
  }
  const listLength = list.reduce((length, part) => length + part.length, 0);
  const end = new DataView(new ArrayBuffer(lengths.end));
  end.setUint32(0, signatures.end, true);
  end.setUint16(8, list.length / 2, true);
  end.setUint16(10, list.length / 2, true);
  end.setUint32(12, listLength, true);
  end.setUint32(16, offset, true);
  return new Blob([...parts, ...list, end]);
}

/** Lists the entries of an archive without unpacking them. Rejects if the file is damaged or no archive. */
export async function readZip(file: Blob): Promise<ZipEntry[]> {
  const tail = await viewOf(file.slice(Math.max(0, file.size - lengths.end - maxCommentLength)));
  let at = tail.byteLength - lengths.end;
  while (at >= 0 && tail.getUint32(at, true) !== signatures.end) at -= 1;
  if (at < 0) throw new Error('This is no archive');
  const [listLength, listStart] = [tail.getUint32(at + 12, true), tail.getUint32(at + 16, true)];
  if (listLength > maxListLength || listStart + listLength > file.size) throw new Error('The archive is damaged');
  const list = await viewOf(file.slice(listStart, listStart + listLength));
  const entries: ZipEntry[] = [];
  for (let from = 0; from < list.byteLength; ) {
    if (list.getUint32(from, true) !== signatures.listed) throw new Error('The archive is damaged');
    const nameLength = list.getUint16(from + 28, true);
    entries.push(readEntry(file, list, from, nameLength));
    from += lengths.listed + nameLength + list.getUint16(from + 30, true) + list.getUint16(from + 32, true);
  }
  return entries;
}

function readEntry(file: Blob, list: DataView<ArrayBuffer>, from: number, nameLength: number): ZipEntry {
  const method = list.getUint16(from + 10, true);
  const length = list.getUint32(from + 20, true);
  const size = list.getUint32(from + 24, true);
  const start = list.getUint32(from + 42, true);
  const open = async () => {
    const header = await viewOf(file.slice(start, start + lengths.entry));
    if (header.getUint32(0, true) !== signatures.entry) throw new Error('The archive is damaged');
    const bodyStart = start + lengths.entry + header.getUint16(26, true) + header.getUint16(28, true);
    const body = file.slice(bodyStart, bodyStart + length);
    if (method !== stored && method !== packed) throw new Error('The archive is packed in another way');
    const content = method === stored ? body : await pass(body, new DecompressionStream('deflate-raw'), size);
    if (content.size !== size) throw new Error('The archive is damaged');
    return content;
  };
  const name = new TextDecoder().decode(new Uint8Array(list.buffer, from + lengths.listed, nameLength));
  return { name, size, isPacked: method !== stored, open };
}

/** Sends a blob through a stream. Rejects as soon as the result is larger than allowed. */
async function pass(
  content: Blob,
  through: GenericTransformStream,
  maxBytes = Number.POSITIVE_INFINITY,
): Promise<Blob> {
  const reader = (content.stream().pipeThrough(through) as ReadableStream<Uint8Array<ArrayBuffer>>).getReader();
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let size = 0;
  for (let read = await reader.read(); !read.done; read = await reader.read()) {
    size += read.value.length;
    if (size > maxBytes) {
      await reader.cancel();
      throw new Error('The archive holds more than it says');
    }
    parts.push(read.value);
  }
  return new Blob(parts);
}

async function checksumOf(content: Blob): Promise<number> {
  const known = checksums.get(content);
  if (known !== undefined) return known;
  let sum = 0;
  for (let at = 0; at < content.size; at += partLength) {
    const next = { part: content.slice(at, at + partLength), before: sum };
    sum = await (isReadHere(content) ? sumPart(next) : hashWorker.call('sumPart', next));
  }
  checksums.set(content, sum);
  return sum;
}

/** The fields that an entry's own header shares with the list at the end. */
function headerFields(isPacked: boolean, checksum: number, length: number, size: number): DataView<ArrayBuffer> {
  const fields = new DataView(new ArrayBuffer(22));
  fields.setUint16(0, 20, true);
  fields.setUint16(2, namesAreUtf8, true);
  fields.setUint16(4, isPacked ? packed : stored, true);
  fields.setUint16(8, noDate, true);
  fields.setUint32(10, checksum, true);
  fields.setUint32(14, length, true);
  fields.setUint32(18, size, true);
  return fields;
}

function record(
  signature: number,
  length: number,
  fields: DataView<ArrayBuffer>,
  name: Uint8Array<ArrayBuffer>,
  offset?: number,
): [header: Uint8Array<ArrayBuffer>, name: Uint8Array<ArrayBuffer>] {
  const header = new DataView(new ArrayBuffer(length));
  header.setUint32(0, signature, true);
  // In the list, a header also has the version that made the entry at its start, and the entry's offset at its end.
  const start = offset === undefined ? 4 : 6;
  if (offset !== undefined) {
    header.setUint16(4, 20, true);
    header.setUint32(42, offset, true);
  }
  const bytes = new Uint8Array(header.buffer);
  bytes.set(new Uint8Array(fields.buffer), start);
  header.setUint16(start + 22, name.length, true);
  return [bytes, name];
}

async function viewOf(part: Blob): Promise<DataView<ArrayBuffer>> {
  return new DataView((await bytesOf(part)).buffer);
}
