import { fromBase64, toBase64 } from '#common';

/** The types in which the whiteboard's content is put on the system's clipboard. */
export const ClipboardType = {
  /** The engine's own selections. "web " marks a type that browsers pass on untouched. */
  Selection: 'web application/zenthra',
  Html: 'text/html',
  RichText: 'text/rtf',
  Svg: 'image/svg+xml',
  Png: 'image/png',
  PlainText: 'text/plain',
} as const;

/** The types from which files are made, in order of preference, with their file extensions. */
const extensions = {
  [ClipboardType.RichText]: 'rtf',
  [ClipboardType.Svg]: 'svg',
  [ClipboardType.Png]: 'png',
  [ClipboardType.PlainText]: 'txt',
} as const;
type StandardType = keyof typeof extensions;
const standardTypes = Object.keys(extensions) as StandardType[];

/** Whether a copy, cut or paste on the page is meant for the board. Text fields handle their own. */
export function isHandledClipboardEvent({ isTrusted, target }: ClipboardEvent): boolean {
  return isTrusted && !(target instanceof HTMLInputElement) && !(target instanceof HTMLTextAreaElement);
}

export function hasStandardClipboardType({ types }: ClipboardItem): boolean {
  return standardTypes.some((type) => types.includes(type));
}

/** Whether the clipboard supports a type. False if the browser can't tell. */
export function canHold(type: string): boolean {
  return ClipboardItem.supports?.(type) ?? false;
}

/** The files of a paste. Programs that give formatted text often add a picture of it, which is left out. */
export function filesFromDataTransfer(transfer: DataTransfer | null): File[] {
  if (!transfer) return [];
  const files = [...transfer.files];
  const richText = transfer.getData(ClipboardType.RichText);
  if (richText) files.push(fileOf(richText, ClipboardType.RichText));
  const hasRichText = files.some(({ type }) => type === ClipboardType.RichText);
  return hasRichText ? files.filter(({ type }) => type !== ClipboardType.Png) : files;
}

/** The contents of one type. Items that fail to return theirs are left out. */
export async function getClipboardBlobsOfType(items: readonly ClipboardItem[], type: string): Promise<Blob[]> {
  const answers = await Promise.allSettled(items.map(async (item) => item.getType(type)));
  return answers.flatMap((answer) => (answer.status === 'fulfilled' && answer.value ? [answer.value] : []));
}

/** A file of the best type that an item has. */
export async function clipboardItemToFile(item: ClipboardItem): Promise<File> {
  const type = standardTypes.find((each) => item.types.includes(each));
  if (!type) {
    const types = item.types.join(',');
    throw new Error(`Failed to create file from ClipboardItem, no supported type found in: ${types}`);
  }
  return fileOf(await item.getType(type), type);
}

export function fileOf(content: BlobPart, type: StandardType): File {
  return new File([content], `clipboard-item.${extensions[type]}`, { type });
}

/**
 * Hides a selection in HTML, which a page may read from a paste even if the user doesn't let it read the clipboard.
 * Other programs show only the text or the picture.
 */
export async function wrapCustomDataInHtml(data: Blob, text = '', picture?: Blob): Promise<string> {
  const content = encodeURIComponent(await blobToBase64(data));
  const shown = picture
    ? `<img src="data:${picture.type};base64,${await blobToBase64(picture)}">`
    : escapeHtml(text).replaceAll('\n', '<br>');
  return `<span data-metadata="${opening}${content}${closing}">${shown}</span>`;
}

/** The selections that are hidden in the HTML of clipboard items. If one is damaged, none is returned. */
export async function readCustomDataFromHtmlItems(
  items: readonly ClipboardItem[],
  type: string = ClipboardType.Selection,
): Promise<Blob[]> {
  const withHtml = items.filter(({ types }) => types.includes(ClipboardType.Html));
  try {
    const texts = await Promise.all(
      (await getClipboardBlobsOfType(withHtml, ClipboardType.Html)).map((blob) => blob.text()),
    );
    return texts.flatMap((html) => extractCustomDataFromHtml(html, type) ?? []);
  } catch (error) {
    console.warn('A selection in the clipboard’s HTML can’t be read:', error);
    return [];
  }
}

/** Reads the hidden selection and ignores the rest of the HTML. Throws if it is damaged. */
export function extractCustomDataFromHtml(html: string, type: string = ClipboardType.Selection): Blob | undefined {
  const start = html.indexOf(opening) + opening.length;
  const end = start < opening.length ? -1 : html.indexOf(closing, start);
  const content = html.slice(start, Math.max(start, end)).trim();
  return content ? base64ToBlob(decodeURIComponent(content), type) : undefined;
}

export async function blobToBase64(blob: Blob): Promise<string> {
  return toBase64(new Uint8Array(await blob.arrayBuffer()));
}

export function base64ToBlob(text: string, type: string): Blob {
  return new Blob([fromBase64(text)], { type });
}

const opening = '(zt)';
const closing = '(/zt)';

const escapes: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

function escapeHtml(text: string): string {
  return text.replace(/[&<>"]/g, (letter) => escapes[letter]!);
}
