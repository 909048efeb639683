import type { PlaceholderRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import type { Kind } from './kind.ts';

/** A frame that waits for a picture, a film or whatever it accepts. */
export const placeholder: Kind<PlaceholderRecord> = {
  kind: 'placeholder',
  type: WhiteboardObjectType.Placeholder,
  smallest: 40,
  boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

  draw(context, { width, height }) {
    context.beginPath();
    context.roundRect(1.5, 1.5, width - 3, height - 3, 12);
    context.fillStyle = 'rgb(246 241 255 / 0.9)';
    context.fill();
    context.strokeStyle = '#9955c6';
    context.lineWidth = 3;
    context.setLineDash([12, 9]);
    context.stroke();
    context.setLineDash([]);
    const size = Math.min(width, height, 160) / 6;
    context.lineCap = 'round';
    context.beginPath();
    context.moveTo(width / 2 - size, height / 2);
    context.lineTo(width / 2 + size, height / 2);
    context.moveTo(width / 2, height / 2 - size);
    context.lineTo(width / 2, height / 2 + size);
    context.stroke();
  },

  resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
};
