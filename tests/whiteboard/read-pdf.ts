import * as pdf from 'pdfjs-dist';
// @ts-expect-error: it has no types, and does its work by being there
import * as worker from 'pdfjs-dist/build/pdf.worker.mjs';

export interface PdfPage {
  width: number;
  height: number;
  text: string;
  /** How many pictures it shows. */
  pictures: number;
  /** How far it is from a picture of the same, on average, in steps of colour from 0 to 255. */
  difference: number;
}

Object.assign(globalThis, { pdfjsWorker: worker, readPdf });

/** The pages of a PDF as another program sees them, each compared with a picture. */
async function readPdf(file: string, pictures: readonly string[]): Promise<PdfPage[]> {
  const bytes = async (address: string) => new Uint8Array(await (await fetch(address)).arrayBuffer());
  const document = await pdf.getDocument({ data: await bytes(file) }).promise;
  return Promise.all(
    pictures.map(async (picture, at) => {
      const page = await document.getPage(at + 1);
      const { width, height } = page.getViewport({ scale: 1 });
      const canvas = canvasOf(width, height);
      await page.render({ canvas, viewport: page.getViewport({ scale: 1 }) }).promise;
      const { items } = await page.getTextContent();
      const { fnArray } = await page.getOperatorList();
      const expected = canvasOf(width, height).getContext('2d')!;
      expected.imageSmoothingQuality = 'high';
      expected.drawImage(await createImageBitmap(new Blob([await bytes(picture)])), 0, 0, width, height);
      return {
        width,
        height,
        text: items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join(''),
        pictures: fnArray.filter((operator) => operator === pdf.OPS.paintImageXObject).length,
        difference: differenceOf(canvas.getContext('2d')!, expected),
      };
    }),
  );
}

function canvasOf(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [Math.round(width), Math.round(height)];
  return canvas;
}

function differenceOf(...drawn: [CanvasRenderingContext2D, CanvasRenderingContext2D]): number {
  const { width, height } = drawn[0].canvas;
  const [one, other] = drawn.map((context) => context.getImageData(0, 0, width, height).data);
  return one!.reduce((sum, value, at) => sum + Math.abs(value - other![at]!), 0) / one!.length;
}
