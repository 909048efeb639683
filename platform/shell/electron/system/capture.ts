import { type DesktopCapturerSource, desktopCapturer, screen } from 'electron';
import type { Capture, CaptureSource, PictureMoments } from '#platform/shell';

export class SystemCapture implements Capture {
  async screen(displayId: number, moments?: PictureMoments): Promise<Uint8Array> {
    const display = screen.getAllDisplays().find(({ id }) => id === displayId);
    if (!display) throw new Error(`There is no display ${displayId}`);
    const { size, scaleFactor } = display;
    const thumbnailSize = {
      width: Math.round(size.width * scaleFactor),
      height: Math.round(size.height * scaleFactor),
    };
    await moments?.clear();
    const sources = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize });
    moments?.taken();
    // Some systems don't report which display a source belongs to.
    const source = sources.length === 1 ? sources[0] : sources.find((each) => each.display_id === String(displayId));
    if (!source || source.thumbnail.isEmpty()) throw new Error('The system gives no picture of the display');
    return source.thumbnail.toPNG();
  }

  async sources({ kinds, thumbnail }: Parameters<Capture['sources']>[0]): Promise<readonly CaptureSource[]> {
    const options = { types: [...kinds], thumbnailSize: thumbnail, fetchWindowIcons: true };
    return (await desktopCapturer.getSources(options)).map(fromSystem);
  }
}

function fromSystem({ id, name, display_id, thumbnail, appIcon }: DesktopCapturerSource): CaptureSource {
  return {
    id,
    name,
    ...(display_id && { displayId: Number(display_id) }),
    thumbnail: thumbnail.isEmpty() ? '' : thumbnail.toDataURL(),
    ...(appIcon && !appIcon.isEmpty() && { appIcon: appIcon.toDataURL() }),
  };
}
