import { fromBase64, toBase64 } from '#common';

/** In which types the whiteboard's content goes through the system's clipboard. */
export const ClipboardType = {
  /** The engine's own selections. "web " marks a type that browsers pass on untouched. */
  Selection: 'web application/zenthra',
  Html: 'text/html',
  RichText: 'text/rtf',
  Svg: 'image/svg+xml',
  Png: 'image/png',
  PlainText: 'text/plain',
} as const;

/** What files are made of, the best first, with the ends of their names. */
const extensions = {
  [ClipboardType.RichText]: 'rtf',
  [ClipboardType.Svg]: 'svg',
  [ClipboardType.Png]: 'png',
  [ClipboardType.PlainText]: 'txt',
} as const;
type StandardType = keyof typeof extensions;
const standardTypes = Object.keys(extensions) as StandardType[];

/** Whether the board takes a copy, cut or paste of the page. Fields with text have their own. */
export function isHandledClipboardEvent({ isTrusted, target }: ClipboardEvent): boolean {
  return isTrusted && !(target instanceof HTMLInputElement) && !(target instanceof HTMLTextAreaElement);
}

export function hasStandardClipboardType({ types }: ClipboardItem): boolean {
  return standardTypes.some((type) => types.includes(type));
}

/** A browser that can't tell doesn't hold it. */
export function canHold(type: string): boolean {
  return ClipboardItem.supports?.(type) ?? false;
}

/** What a paste brings along. Programs that give formatted text often add a picture of it, which isn't wanted then. */
export function filesFromDataTransfer(transfer: DataTransfer | null): File[] {
  if (!transfer) return [];
  const files = [...transfer.files];
  const richText = transfer.getData(ClipboardType.RichText);
  if (richText) files.push(fileOf(richText, ClipboardType.RichText));
  const hasRichText = files.some(({ type }) => type === ClipboardType.RichText);
  return hasRichText ? files.filter(({ type }) => type !== ClipboardType.Png) : files;
}

/** The contents of one type. Items that don't give theirs are left out. */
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

/** Carries a selection through clipboards that refuse its type, in a text that other programs show as it reads. */
export async function wrapCustomDataInHtml(data: Blob, text = ''): Promise<string> {
  const content = encodeURIComponent(await blobToBase64(data));
  return `<span data-metadata="${opening}${content}${closing}">${escapeHtml(text).replaceAll('\n', '<br>')}</span>`;
}

/** The selections that items carry in their HTML. A damaged one makes all of them doubtful. */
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

/** Nothing else of the HTML is looked at. Throws on what was damaged on its way. */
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
