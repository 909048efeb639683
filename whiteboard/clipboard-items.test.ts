import { expect, test } from 'vitest';
import {
  ClipboardType,
  clipboardItemToFile,
  extractCustomDataFromHtml,
  filesFromDataTransfer,
  readCustomDataFromHtmlItems,
  wrapCustomDataInHtml,
} from './clipboard-items.ts';

function itemOf(contents: Readonly<Record<string, string>>): ClipboardItem {
  const getType = async (type: string) => new Blob([contents[type]!], { type });
  return { types: Object.keys(contents), getType } as unknown as ClipboardItem;
}

const bytes = Uint8Array.from({ length: 256 }, (_, at) => at);

test('a selection copied as HTML is read back unchanged, and other programs show its text', async () => {
  const html = await wrapCustomDataInHtml(new Blob([bytes]), 'a < "b" & c\nd');
  expect(html.replace(/\(zt\).*\(\/zt\)/, '')).toBe('<span data-metadata="">a &lt; &quot;b&quot; &amp; c<br>d</span>');
  const [data] = await readCustomDataFromHtmlItems([itemOf({ [ClipboardType.Html]: `<p>\n${html}</p>` })]);
  expect(data?.type).toBe(ClipboardType.Selection);
  expect(new Uint8Array(await data!.arrayBuffer())).toEqual(bytes);
});

test.each([
  ['a page from the web', '<p>Hello</p>'],
  ['an empty mark', '<span data-metadata="(zt) \n (/zt)">'],
  ['an unclosed mark', '(zt)QUJD'],
  ['a closing mark before the opening one', '(/zt)QUJD(zt)'],
])('%s contains no selection', (_, html) => expect(extractCustomDataFromHtml(html)).toBeUndefined());

test('a damaged selection is ignored', async () => {
  expect(await readCustomDataFromHtmlItems([itemOf({ [ClipboardType.Html]: '(zt)%E0%A4%A(/zt)' })])).toEqual([]);
});

test.each([
  [[ClipboardType.Html, ClipboardType.PlainText], 'clipboard-item.txt'],
  [[ClipboardType.Png, ClipboardType.RichText], 'clipboard-item.rtf'],
  [[ClipboardType.Png, ClipboardType.Svg], 'clipboard-item.svg'],
])('a clipboard item with the types %j becomes the file %s', async (types, name) => {
  const file = await clipboardItemToFile(itemOf(Object.fromEntries(types.map((type) => [type, 'content']))));
  expect(file.name).toBe(name);
  expect(await file.text()).toBe('content');
});

test('a clipboard item with only HTML can’t become a file', async () => {
  await expect(clipboardItemToFile(itemOf({ [ClipboardType.Html]: '' }))).rejects.toThrow(
    'Failed to create file from ClipboardItem, no supported type found in: text/html',
  );
});

test('formatted text is pasted without the picture of it', () => {
  const png = new File([], 'a.png', { type: ClipboardType.Png });
  const pdf = new File([], 'b.pdf', { type: 'application/pdf' });
  const namesOf = (richText: string) =>
    filesFromDataTransfer({ files: [png, pdf], getData: () => richText } as unknown as DataTransfer).map(
      ({ name }) => name,
    );
  expect(namesOf('{\\rtf1 }')).toEqual(['b.pdf', 'clipboard-item.rtf']);
  expect(namesOf('')).toEqual(['a.png', 'b.pdf']);
});
