import type { DocumentRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import { drawBroken } from './broken.ts';
import type { Kind } from './kind.ts';

/** One page of a document. */
export const document: Kind<DocumentRecord> = {
  kind: 'document',
  type: WhiteboardObjectType.Document,
  smallest: 20,
  boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

  draw(context, record, drawing) {
    const state = drawing.show(context, record);
    if (state === 'broken') drawBroken(context, record);
    if (state !== 'coming') return;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, record.width, record.height);
  },

  resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
};
