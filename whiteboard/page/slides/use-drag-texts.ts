import type { DndContextProps, UniqueIdentifier } from '@dnd-kit/core';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';

interface SortableItem {
  id: UniqueIdentifier;
  data: { current?: { sortable?: { index: number } } };
}

/** Texts for screen readers while a slide is dragged. */
export function useDragTexts(count: number): DndContextProps['accessibility'] {
  const { formatMessage } = useFormatter();
  const say = (id: WhiteboardMessageId) => (place: SortableItem | null) =>
    formatMessage({ id }, { position: (place?.data.current?.sortable?.index ?? 0) + 1, count });
  return {
    screenReaderInstructions: { draggable: formatMessage({ id: 'slides.drag.how' }) },
    announcements: {
      onDragStart: ({ active }) => say('slides.drag.lifted')(active),
      onDragOver: ({ over }) => say('slides.drag.moved')(over),
      onDragEnd: ({ over }) => say('slides.drag.dropped')(over),
      onDragCancel: ({ active }) => say('slides.drag.dropped')(active),
    },
  };
}
