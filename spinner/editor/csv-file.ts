import { parse } from 'papaparse';
import { cleaned } from '../model/index.ts';

/** The entries of a CSV file, row by row, without the empty ones. */
export async function entriesOf(file: Blob): Promise<string[]> {
  const text = decoded(new Uint8Array(await file.arrayBuffer()));
  return cleaned(parse<string[]>(text, { header: false, skipEmptyLines: true }).data.flat());
}

/** Spreadsheets write UTF-8 without saying so, UTF-16 with a mark, or the old code page of Windows. */
function decoded(bytes: Uint8Array<ArrayBuffer>): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}
