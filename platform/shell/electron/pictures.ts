import { readFile } from 'node:fs/promises';
import { type NativeImage, nativeImage, WebContentsView } from 'electron';

/** As large as any system shows an icon (pixels). */
const drawnSize = 256;

const drawings = new Map<string, Promise<NativeImage>>();

/**
 * Gives the system a picture, by its data address or the path of its file. The system knows only pictures made of pixels: one
 * that is a drawing comes a moment later. `height` is how high it is to stand there.
 */
export function givePicture(image: string, use: (picture: NativeImage) => void, height?: number): void {
  const place = (picture: NativeImage) => use(height === undefined ? picture : resize(picture, height));
  if (!isDrawing(image)) {
    place(image.startsWith('data:') ? nativeImage.createFromDataURL(image) : nativeImage.createFromPath(image));
    return;
  }
  const drawing = drawings.get(image) ?? draw(image);
  drawings.set(image, drawing);
  drawing.then(place).catch((error) => console.error('A picture can’t be drawn:', error));
}

/** Sharp on every display. */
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

/** By a page that nobody sees, and that knows nothing but the picture. */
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
