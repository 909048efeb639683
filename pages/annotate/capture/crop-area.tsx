import { type RefCallback, type RefObject, useState } from 'react';
import ReactCrop, { type Crop, convertToPixelCrop, type ReactCropProps } from 'react-image-crop';
import type { Size } from '#common';
import { TavloLoading } from '#design';
import { useFormatter } from '#i18n/suite';
import 'react-image-crop/dist/ReactCrop.css';

interface ScreenshotCropAreaProps {
  screenshot: string;
  image: RefObject<HTMLImageElement | null>;
  crop: Crop | undefined;
  onCropChange: (crop: Crop) => void;
}

const everything: Crop = { unit: '%', x: 0, y: 0, width: 100, height: 100 };

/** The picture with a crop frame, which first contains all of it. */
export function ScreenshotCropArea({ screenshot, image, crop, onCropChange }: ScreenshotCropAreaProps) {
  const { formatMessage, formatAnyMessage } = useFormatter();
  const [isLoaded, setLoaded] = useState(false);
  const load = () => {
    setLoaded(true);
    onCropChange(everything);
  };
  const label = formatMessage({ id: 'annotate.modal.screenCapture.frame' });
  return (
    <div ref={withoutTabStops} className="ScreenshotCropArea" data-loaded={isLoaded}>
      <ReactCrop
        crop={crop}
        onChange={(_, percentCrop) => onCropChange(percentCrop)}
        ruleOfThirds
        ariaLabels={labelsOfParts(label)}
      >
        <img
          ref={image}
          src={screenshot}
          alt={formatAnyMessage({ id: 'account.imageCropper.image.altText', defaultMessage: 'Image' })}
          onLoad={load}
          draggable={false}
        />
      </ReactCrop>
    </div>
  );
}

/** The same label for every part of the frame, because none of them can be used with the keyboard. */
function labelsOfParts(label: string): ReactCropProps['ariaLabels'] {
  return {
    cropArea: label,
    nwDragHandle: label,
    nDragHandle: label,
    neDragHandle: label,
    eDragHandle: label,
    seDragHandle: label,
    sDragHandle: label,
    swDragHandle: label,
    wDragHandle: label,
  };
}

/** A placeholder of the picture's size. */
export function PictureToCome({ width, height }: Size) {
  const nothing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`;
  return (
    <div className="ScreenshotCropArea coming">
      <img src={`data:image/svg+xml,${encodeURIComponent(nothing)}`} alt="" />
      <TavloLoading size="medium" />
    </div>
  );
}

/** Removes the frame's nine handles from the tab order, because they would come before the dialog's buttons. */
const withoutTabStops: RefCallback<HTMLElement> = (area) => {
  if (!area) return;
  const takeOut = () => {
    for (const stop of area.querySelectorAll<HTMLElement>('[tabindex="0"]')) stop.tabIndex = -1;
  };
  const observer = new MutationObserver(takeOut);
  observer.observe(area, { childList: true, subtree: true });
  takeOut();
  return () => observer.disconnect();
};

/** Whether the crop frame has no area, so that nothing would be saved. */
export function isEmpty(crop: Crop | undefined): boolean {
  return !crop || crop.width <= 0 || crop.height <= 0;
}

/** Returns the selected part in the picture's original resolution, as a PNG data URL. */
export function cropPicture(image: HTMLImageElement, crop: Crop): string {
  const { x, y, width, height } = convertToPixelCrop(crop, image.naturalWidth, image.naturalHeight);
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  canvas.getContext('2d')?.drawImage(image, x, y, width, height, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/png');
}
