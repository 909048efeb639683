import close from '@mdi/svg/svg/close.svg';
import type { CSSProperties, ReactNode } from 'react';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import type { EnginePlayerState } from '#platform/engine';
import { board } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import './media.css';

export interface MediaBarProps {
  player: EnginePlayerState;
  /** Another bar stands between it and the object. */
  isLower: boolean;
}

const sentences: Readonly<Record<NonNullable<EnginePlayerState['problem']>, WhiteboardMessageId>> = {
  unplayable: 'media.unplayable',
  cameraForbidden: 'media.cameraForbidden',
  cameraMissing: 'media.cameraMissing',
};

/** Stands below an object and goes with it, as far as the window reaches. */
export function MediaBar({ player, isLower, label, children }: MediaBarProps & { label: string; children: ReactNode }) {
  const { formatMessage } = useFormatter();
  const { multimedia } = board.sdk;
  const { uniqueId, problem, boundingRect } = player;
  const { origin, size } = boundingRect;
  return (
    <div
      className="BoardBar MediaBar"
      role="toolbar"
      aria-label={label}
      data-lower={isLower || undefined}
      style={{ '--x': `${origin.x + size.width / 2}px`, '--y': `${origin.y + size.height}px` } as CSSProperties}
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
