import { type ParseResult, parse } from 'papaparse';
import { cleaned } from '../model/index.ts';

/** Returns the non-empty cells of a CSV file, row by row. */
export async function entriesOf(file: Blob): Promise<string[]> {
  const text = decoded(new Uint8Array(await file.arrayBuffer()));
  const whole = rowsOf(text);
  // An unclosed quote would swallow the rest of the file into one cell.
  const rows = whole.errors.some(({ type }) => type === 'Quotes') ? rowByRow(text, whole.meta.delimiter) : whole.data;
  return cleaned(rows.flat());
}

function rowByRow(text: string, delimiter: string): string[][] {
  return text.split(/\r\n|\r|\n/).flatMap((line) => {
    const { data, errors } = rowsOf(line, { delimiter });
    return errors.length > 0 ? rowsOf(line, { delimiter, quoteChar: '' }).data : data;
  });
}

function rowsOf(text: string, options: { delimiter?: string; quoteChar?: string } = {}): ParseResult<string[]> {
  return parse<string[]>(text, { header: false, skipEmptyLines: true, ...options });
}

/** Spreadsheets write UTF-8 without a byte order mark, UTF-16 with one, or the old Windows code page. */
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
