import { useRef, useState } from 'react';
import type { Crop } from 'react-image-crop';
import { TavloModal } from '#design';
import { useFormatter } from '#i18n/suite';
import { useAnnotateStore } from '../store/index.ts';
import { cropPicture, isEmpty, PictureToCome, ScreenshotCropArea } from './crop-area.tsx';
import { cancelCapture, copyPicture, savePicture } from './screen-capture.ts';

/** Lets the teacher save the picture, or a part of it, as a file or to the clipboard. */
export function AnnotateScreenshotModal() {
  const { formatMessage } = useFormatter();
  const { screenshot, pictureSize, isSaving } = useAnnotateStore(({ dialogs }) => dialogs);
  const hasBar = useAnnotateStore(({ controls }) => controls.showControls);
  const image = useRef<HTMLImageElement>(null);
  const [crop, setCrop] = useState<Crop>();
  const disabled = !screenshot || isEmpty(crop) || isSaving;
  const withPicture = (use: (picture: string) => unknown) => () => {
    if (image.current && crop && !isEmpty(crop)) use(cropPicture(image.current, crop));
  };
  return (
    <TavloModal
      className="AnnotateScreenshotModal-root"
      title={formatMessage({ id: 'annotate.modal.screenCapture.title' })}
      // If the bar is visible again, no picture is expected any more.
      open={screenshot !== '' || (pictureSize !== undefined && !hasBar)}
      onClose={isSaving ? undefined : cancelCapture}
      disablePortal
      buttonDefs={{
        primary: {
          label: formatMessage({ id: 'annotate.modal.screenCapture.saveAs' }),
          onClick: withPicture(savePicture),
          disabled,
        },
        secondary: {
          label: formatMessage({ id: 'annotate.modal.screenCapture.copyToClipboard' }),
          onClick: withPicture(copyPicture),
          disabled,
        },
        tertiary: { label: formatMessage({ id: 'annotate.confirm.button.cancel' }), onClick: cancelCapture },
      }}
    >
      {screenshot ? (
        <ScreenshotCropArea screenshot={screenshot} image={image} crop={crop} onCropChange={setCrop} />
      ) : (
        pictureSize && <PictureToCome {...pictureSize} />
      )}
    </TavloModal>
  );
}
