import { deflateSync } from 'node:zlib';
import { PDFDocument, PDFName, PDFString, rgb } from 'pdf-lib';
import type { Frame, Page } from 'playwright-core';

export interface TestFile {
  readonly name: string;
  readonly bytes: Uint8Array;
}

/** The paper of a page, counted from 1: no two have the same. */
export function paperOf(page: number): string {
  return `#${(page % 256).toString(16).padStart(2, '0')}${page < 256 ? 'c8' : '64'}b4`;
}

/** A document whose pages differ in the colour of their paper. The first one names an address, at its top. */
export async function makePdf(count: number): Promise<Uint8Array> {
  const document = await PDFDocument.create();
  for (let at = 1; at <= count; at += 1) {
    const page = document.addPage([600, 800]);
    const [, red, green, blue] = /#(..)(..)(..)/.exec(paperOf(at))!;
    const [r, g, b] = [red, green, blue].map((part) => Number.parseInt(part!, 16) / 255);
    page.drawRectangle({ x: 0, y: 0, width: 600, height: 800, color: rgb(r!, g!, b!) });
  }
  const link = document.context.obj({
    Type: 'Annot',
    Subtype: 'Link',
    Rect: [0, 600, 600, 800],
    Border: [0, 0, 0],
    A: { Type: 'Action', S: 'URI', URI: PDFString.of('https://lesson.example/') },
  });
  document.getPage(0).node.set(PDFName.of('Annots'), document.context.obj([document.context.register(link)]));
  return document.save();
}

/** A PDF that needs a password. */
export const lockedPdf = new TextEncoder().encode(`%PDF-1.4
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>> endobj
4 0 obj <</Filter/Standard/V 1/R 2/O<${'ab'.repeat(32)}>/U<${'cd'.repeat(32)}>/P -4>> endobj
trailer <</Root 1 0 R/Size 5/Encrypt 4 0 R/ID[<00><00>]>>
`);

/** A picture whose header claims this size, by default of a few bytes. `rows`: each begins with a byte for its filter. */
export function pngOf(width: number, height: number, rows: Uint8Array = Buffer.alloc(1000)): Uint8Array {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 2], 8);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}

function crc32(bytes: Buffer): number {
  let crc = 0xffffffff;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return (crc ^ 0xffffffff) >>> 0;
}

/** Drops files on the page. */
export async function drop(page: Page | Frame, files: readonly TestFile[], [x, y] = [750, 400]): Promise<void> {
  const packed = files.map(({ name, bytes }) => ({ name, text: Buffer.from(bytes).toString('base64') }));
  await page.evaluate(
    async ({ packed, place }) => {
      const dataTransfer = new DataTransfer();
      for (const { name, text } of packed) {
        const answer = await fetch(`data:application/octet-stream;base64,${text}`);
        dataTransfer.items.add(new File([await answer.arrayBuffer()], name));
      }
      const event = { dataTransfer, bubbles: true, cancelable: true, ...place };
      const target = document.elementFromPoint(place.clientX, place.clientY)!;
      target.dispatchEvent(new DragEvent('dragover', event));
      target.dispatchEvent(new DragEvent('drop', event));
    },
    { packed, place: { clientX: x!, clientY: y! } },
  );
}
