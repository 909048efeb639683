import { localized } from '../localization.ts';
import type { PlaceholderRecord } from '../records/index.ts';
import { themeColor, themeValue } from '../theme.ts';
import { PlaceholderType, WhiteboardObjectType } from '../vocabulary.ts';
import type { Kind } from './kind.ts';

const names: Readonly<Record<PlaceholderType, string>> = {
  [PlaceholderType.Photos]: 'Image or video',
  [PlaceholderType.Document]: 'File or document',
  [PlaceholderType.Clipart]: 'Clipart',
  [PlaceholderType.Browser]: 'Browser',
  [PlaceholderType.NewVideo]: 'New video',
  [PlaceholderType.NewImage]: 'New image',
  [PlaceholderType.Text]: 'Text',
  [PlaceholderType.NewAudio]: 'New audio',
  [PlaceholderType.Audio]: 'Audio',
  [PlaceholderType.Equation]: 'Equation',
};

/** An empty frame for a picture, a video or whatever it accepts. */
export const placeholder: Kind<PlaceholderRecord> = {
  kind: 'placeholder',
  type: WhiteboardObjectType.Placeholder,
  canActivate: true,
  minSize: 40,
  boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

  draw(context, { width, height, accepts }) {
    context.beginPath();
    context.roundRect(1.5, 1.5, width - 3, height - 3, 12);
    context.fillStyle = themeColor('placeholderBackgroundColor');
    context.fill();
    context.strokeStyle = themeColor('placeholderBorderColor');
    context.lineWidth = 3;
    context.setLineDash([12, 9]);
    context.stroke();
    context.setLineDash([]);

    const size = Math.min(width, height, 160) / 6;
    const line = 1.4 * themeValue('placeholderFontSize');
    const hasTexts = height > 2 * size + 3 * line && width > 6 * line;
    const middle = hasTexts ? height / 2 - line : height / 2;
    context.lineCap = 'round';
    context.beginPath();
    context.moveTo(width / 2 - size, middle);
    context.lineTo(width / 2 + size, middle);
    context.moveTo(width / 2, middle - size);
    context.lineTo(width / 2, middle + size);
    context.stroke();
    if (!hasTexts) return;

    context.fillStyle = themeColor('placeholderTextColor');
    context.font = `${themeValue('placeholderFontSize')}px ${themeValue('placeholderFontFamily')}`;
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    const texts = [names[accepts] ?? 'Placeholder', 'Double-tap to insert'];
    texts.forEach((text, at) => {
      context.fillText(localized(text), width / 2, middle + size + (at + 0.8) * line, width - 24);
    });
  },

  resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
};
