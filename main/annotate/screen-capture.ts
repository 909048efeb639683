/*
 * Takes a picture of a display as a PNG data URL and turns such URLs back into bytes to save them
 * in a file or put them on the clipboard. Saving and copying share the same decoder, which throws
 * for unusable data. They differ in how they fail: saving rejects, copying logs the error and
 * returns false.
 */
import { replaceFile } from '#common/node';
import { type Display, type PictureMoments, type ShellWindow, shell } from '#platform/shell';

const PNG = 'data:image/png;base64,';

const PRIVACY_SETTINGS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenCapture';

/** Captures everything on a display, as a data URL. */
export async function captureDisplay({ id }: Display, moments: PictureMoments): Promise<string> {
  return PNG + Buffer.from(await shell().capture.screen(id, moments)).toString('base64');
}

/** Lets the teacher choose a file and saves a picture there. Returns false if she cancels. */
export async function savePicture(picture: string, window: ShellWindow | undefined): Promise<boolean> {
  const filters = [{ name: 'Images', extensions: ['png'] }];
  const path = await shell().dialogs.save({ title: '', defaultPath: 'annotation.png', filters }, window);
  if (!path) return false;
  // The bytes are decoded before the file is touched, so an unusable picture leaves an existing
  // file as it was.
  replaceFile(path, bytesOf(picture));
  console.log('AnnotateWindow ~ handleScreenCaptureCropFinished ~ Image saved successfully:', path);
  return true;
}

export async function copyPicture(picture: string): Promise<boolean> {
  try {
    // Decoding happens inside the try block, so a bad picture also ends in false.
    await shell().clipboard.writeImage(bytesOf(picture));
    return true;
  } catch (error) {
    console.error('ClipboardHelper::copyImage: Failed to copy image to clipboard:', error);
    return false;
  }
}

export function openScreenRecordingSettings(): void {
  const { application, platform } = shell();
  // The settings address is understood only by macOS.
  if (platform !== 'darwin') return;
  application
    .openExternal(PRIVACY_SETTINGS)
    .catch((error) => console.error('The system settings could not be opened:', error));
}

function bytesOf(picture: string): Buffer {
  const bytes = Buffer.from(picture.startsWith(PNG) ? picture.slice(PNG.length) : '', 'base64');
  // Node skips invalid base64 characters instead of failing, so the length has to be checked.
  if (bytes.length === 0) throw new Error('The picture is no PNG');
  return bytes;
}
