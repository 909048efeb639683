import { type ParseResult, parse } from 'papaparse';
import { cleaned } from '../model/index.ts';

/**
 * Returns the non-empty cells of a CSV file, row by row. `language`: that of the teacher, whose spreadsheet may have
 * used its code page.
 */
export async function entriesOf(file: Blob, language = 'en'): Promise<string[]> {
  const text = decoded(new Uint8Array(await file.arrayBuffer()), language);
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

/** The old Windows code page of each language. All others use "windows-1252". */
const codePages: Readonly<Record<string, string>> = {
  ar: 'windows-1256',
  cs: 'windows-1250',
  el: 'windows-1253',
  hu: 'windows-1250',
  ja: 'shift_jis',
  kk: 'windows-1251',
  lt: 'windows-1257',
  lv: 'windows-1257',
  pl: 'windows-1250',
  ro: 'windows-1250',
  ru: 'windows-1251',
  th: 'windows-874',
  tr: 'windows-1254',
  uk: 'windows-1251',
  vi: 'windows-1258',
  'zh-CN': 'gb18030',
  'zh-TW': 'big5',
};

/** Spreadsheets write UTF-8 without a byte order mark, UTF-16 with one, or the old Windows code page. */
function decoded(bytes: Uint8Array<ArrayBuffer>, language: string): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder(codePages[language] ?? codePages[language.split('-')[0]!] ?? 'windows-1252').decode(bytes);
  }
}
