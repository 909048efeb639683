import type { PageLink } from '../pictures/source.ts';
import type { DocumentRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import { drawBroken } from './broken.ts';
import type { Kind } from './kind.ts';

/** One page of a document. `marksLinks` returns whether links are highlighted. */
export const documentWith = (marksLinks: () => boolean): Kind<DocumentRecord> => ({
  kind: 'document',
  type: WhiteboardObjectType.Document,
  minSize: 20,
  keepsRatio: true,
  boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

  draw(context, record, drawing) {
    const { width, height } = record;
    const state = drawing.show(context, record);
    if (state === 'broken') drawBroken(context, record);
    if (state === 'coming' || state === 'missing') {
      context.fillStyle = '#ffffff';
      context.fillRect(0, 0, width, height);
    }
    context.shadowColor = 'transparent';
    context.fillStyle = 'rgb(26 115 232 / 0.16)';
    for (const { box } of marksLinks() ? drawing.links(record) : []) {
      context.fillRect(
        box.left * width,
        box.top * height,
        (box.right - box.left) * width,
        (box.bottom - box.top) * height,
      );
    }
    // The edge makes white paper visible on a white slide.
    context.strokeStyle = 'rgb(40 32 54 / 0.16)';
    context.lineWidth = 1;
    context.strokeRect(0, 0, width, height);
  },

  linkAt(record, at, drawing) {
    const [x, y] = [at.x / record.width, at.y / record.height];
    const isThere = ({ box: { left, top, right, bottom } }: PageLink) =>
      x >= left && x <= right && y >= top && y <= bottom;
    return drawing.links(record).find(isThere)?.address;
  },

  resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
});
