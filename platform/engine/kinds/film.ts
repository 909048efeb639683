import type { MediaRecord } from '../records/index.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';
import type { Kind } from './kind.ts';

/** `pictureOf` answers what a film shows that somebody plays; all others show the first picture of their file. */
export function filmWith(pictureOf: (id: string) => CanvasImageSource | undefined): Kind<MediaRecord> {
  return {
    kind: 'film',
    type: WhiteboardObjectType.Video,
    smallest: 40,
    boundsOf: ({ width, height }) => ({ left: 0, top: 0, right: width, bottom: height }),

    draw(context, record, drawing) {
      const { id, width, height } = record;
      const picture = pictureOf(id);
      if (picture) context.drawImage(picture, 0, 0, width, height);
      if (picture || drawing.show(context, record) === 'shown') return;
      context.fillStyle = '#1f1b24';
      context.fillRect(0, 0, width, height);
    },

    resize: ({ width, height }, scaleX, scaleY) => ({ width: width * scaleX, height: height * scaleY }),
  };
}
