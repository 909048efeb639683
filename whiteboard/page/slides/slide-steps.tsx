import previous from '@mdi/svg/svg/chevron-left.svg';
import next from '@mdi/svg/svg/chevron-right.svg';
import add from '@mdi/svg/svg/plus.svg';
import { useRef, useState } from 'react';
import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { SlidesPanel } from './slides-panel.tsx';

/** Goes to the next or previous slide. The number opens the list of all slides. */
export function SlideSteps() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ slides }) => slides);
  const [isOpen, setOpen] = useState(false);
  const numberButton = useRef<HTMLButtonElement>(null);
  const close = () => {
    setOpen(false);
    numberButton.current?.focus();
  };
  const { slides } = board.sdk;
  const position = { number: state.currentIndex + 1, count: Math.max(state.count, 1) };
  return (
    <>
      {isOpen && <SlidesPanel onClose={close} />}
      <nav className="BoardBar SlideSteps" aria-label={formatMessage({ id: 'slides.label' })}>
        <BoardButton
          label={formatMessage({ id: 'slides.previous' })}
          icon={previous}
          mirrored
          disabled={!state.canChangeToPrevious}
          onPress={() => slides.previous()}
        />
        <BoardButton
          ref={numberButton}
          label={formatMessage({ id: 'slides.position' }, position)}
          chosen={isOpen}
          aria-expanded={isOpen}
          className="SlideNumber"
          onPress={() => setOpen(!isOpen)}
        >
          <span dir="ltr" aria-hidden>
            <b>{position.number}</b> / {position.count}
          </span>
        </BoardButton>
        <BoardButton
          label={formatMessage({ id: 'slides.next' })}
          icon={next}
          mirrored
          disabled={!state.canChangeToNext}
          onPress={() => slides.next()}
        />
        <BoardButton
          label={formatMessage({ id: 'slides.add' })}
          icon={add}
          hotkey="Ctrl+M"
          disabled={!state.canAdd}
          onPress={() => slides.addAsCurrent()}
        />
        <VisuallyHidden role="status">{formatMessage({ id: 'slides.current' }, position)}</VisuallyHidden>
      </nav>
    </>
  );
}
