import close from '@mdi/svg/svg/close.svg';
import type { CSSProperties, ReactNode } from 'react';
import type { Point } from '#common';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import type { EnginePlayerState } from '#platform/engine';
import { board } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import './media.css';

export interface MediaBarProps {
  player: EnginePlayerState;
  /** The middle of the bar's upper edge (style pixels). */
  place: Point;
}

const sentences: Readonly<Record<NonNullable<EnginePlayerState['problem']>, WhiteboardMessageId>> = {
  unplayable: 'media.unplayable',
  cameraForbidden: 'media.cameraForbidden',
  cameraMissing: 'media.cameraMissing',
};

/** The bar with the controls of an object. */
export function MediaBar({ player, place, label, children }: MediaBarProps & { label: string; children: ReactNode }) {
  const { formatMessage } = useFormatter();
  const { multimedia } = board.sdk;
  const { uniqueId, problem } = player;
  return (
    <div
      className="BoardBar MediaBar"
      role="toolbar"
      aria-label={label}
      style={{ '--x': `${place.x}px`, '--y': `${place.y}px` } as CSSProperties}
    >
      {children}
      {problem && <p role="alert">{formatMessage({ id: sentences[problem] })}</p>}
      <BoardButton
        label={formatMessage({ id: 'action.close' })}
        icon={close}
        onPress={() => multimedia.close(uniqueId)}
      />
    </div>
  );
}
