import type { PictureRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import { drawBroken, drawMissing } from './broken.ts';
import type { Kind } from './kind.ts';

/** A photo or a drawing from a file. */
export const picture: Kind<PictureRecord> = {
  kind: 'picture',
  type: WhiteboardObjectType.Image,
  minSize: 8,
  keepsRatio: true,
  boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

  draw(context, record, drawing) {
    const state = drawing.show(context, record);
    if (state === 'broken') drawBroken(context, record);
    if (state === 'missing') drawMissing(context, record);
  },

  resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
};
