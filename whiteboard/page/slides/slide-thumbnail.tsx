import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import type { KeyboardEvent, MouseEvent } from 'react';
import { classes } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import type { SlideListItem } from '#whiteboard';

interface SlideThumbnailProps {
  slide: SlideListItem;
  onChoose: () => void;
  /** Called on a press with Control, Command or Shift, which selects or deselects the slide. */
  onToggle: () => void;
}

export function SlideThumbnail({ slide, onChoose, onToggle }: SlideThumbnailProps) {
  const { formatMessage } = useFormatter();
  const { attributes, listeners, setNodeRef, transform, transition, isDragging } = useSortable({
    id: slide.id,
    // Keep the role of a button.
    attributes: { role: 'button' },
  });
  const press = ({ ctrlKey, metaKey, shiftKey }: MouseEvent) => {
    if (ctrlKey || metaKey || shiftKey) onToggle();
    else onChoose();
  };
  // Space lifts a slide for sorting; Enter shows it.
  const keyPressed = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Enter' || isDragging) listeners?.onKeyDown?.(event);
  };
  return (
    <li
      ref={setNodeRef}
      className={classes('SlideThumbnail', isDragging && 'dragged', slide.isSelected && 'selected')}
      style={{ transform: CSS.Transform.toString(transform), transition }}
    >
      <button
        {...attributes}
        {...listeners}
        type="button"
        aria-label={formatMessage({ id: 'slides.number' }, { number: slide.index + 1 })}
        aria-current={slide.isCurrentSlide || undefined}
        aria-pressed={slide.isSelected || undefined}
        onClick={press}
        onKeyDown={keyPressed}
      >
        {slide.thumbnailBase64 && <img src={slide.thumbnailBase64} alt="" draggable={false} />}
      </button>
      <span aria-hidden>{slide.index + 1}</span>
    </li>
  );
}
