import { readFile } from 'node:fs/promises';
import { type NativeImage, nativeImage, WebContentsView } from 'electron';

/** Size at which drawings are rendered: the largest size of an icon on any system (pixels). */
const drawnSize = 256;

const drawings = new Map<string, Promise<NativeImage>>();

/**
 * Calls `use` with a picture, by its data address or file path. Electron only supports bitmaps, so a drawing (SVG) is
 * rendered first, and comes a moment later. `height` is the height at which it will be shown.
 */
export function withNativeImage(image: string, use: (picture: NativeImage) => void, height?: number): void {
  const place = (picture: NativeImage) => use(height === undefined ? picture : resize(picture, height));
  if (!isDrawing(image)) {
    place(image.startsWith('data:') ? nativeImage.createFromDataURL(image) : nativeImage.createFromPath(image));
    return;
  }
  const drawing = drawings.get(image) ?? draw(image);
  drawings.set(image, drawing);
  drawing.then(place).catch((error) => console.error('A picture can’t be drawn:', error));
}

/** Resizes a picture, with a version for displays of double density. */
function resize(picture: NativeImage, height: number): NativeImage {
  const resized = nativeImage.createEmpty();
  for (const scaleFactor of [1, 2]) {
    const dataURL = picture.resize({ height: height * scaleFactor }).toDataURL();
    resized.addRepresentation({ scaleFactor, dataURL });
  }
  return resized;
}

function isDrawing(image: string): boolean {
  return image.startsWith('data:') ? image.startsWith('data:image/svg+xml') : image.toLowerCase().endsWith('.svg');
}

/** Renders a drawing in a hidden page that contains nothing else. */
async function draw(image: string): Promise<NativeImage> {
  const address = image.startsWith('data:')
    ? image
    : `data:image/svg+xml;base64,${(await readFile(image)).toString('base64')}`;
  const { webContents } = new WebContentsView({ webPreferences: { sandbox: true, partition: 'pictures' } });
  try {
    await webContents.loadURL('data:text/html,<canvas></canvas>');
    return nativeImage.createFromDataURL(await webContents.executeJavaScript(script(address)));
  } finally {
    webContents.close();
  }
}

function script(address: string): string {
  return `(async () => {
    const image = new Image();
    // A page that nobody sees never hears that a picture is decoded, only that it has loaded.
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new Error('This is no picture'));
      image.src = ${JSON.stringify(address)};
    });
    const canvas = document.querySelector('canvas');
    canvas.width = canvas.height = ${drawnSize};
    const scale = ${drawnSize} / Math.max(image.width, image.height);
    const [width, height] = [image.width * scale, image.height * scale];
    canvas.getContext('2d').drawImage(image, (${drawnSize} - width) / 2, (${drawnSize} - height) / 2, width, height);
    return canvas.toDataURL();
  })()`;
}
