import type { MediaRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import type { Kind } from './kind.ts';

/** A sound, as a card. */
export const sound: Kind<MediaRecord> = {
  kind: 'sound',
  type: WhiteboardObjectType.Audio,
  smallest: 40,
  boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

  draw(context, { width, height }) {
    context.beginPath();
    context.roundRect(1, 1, width - 2, height - 2, Math.min(height / 2, 16));
    context.fillStyle = '#ffffff';
    context.fill();
    context.shadowColor = 'transparent';
    context.strokeStyle = '#7d3f98';
    context.lineWidth = 2;
    context.stroke();
  },

  resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
};
