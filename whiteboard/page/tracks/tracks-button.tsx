import icon from '@mdi/svg/svg/content-cut.svg';
import { useStore } from 'zustand';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { toggleTracks, trackPanelStore } from './track-panel-store.ts';

/** Opens the timeline of the recording below the board. */
export function TracksButton() {
  const { formatMessage } = useFormatter();
  const isOpen = useStore(trackPanelStore, (state) => state.isOpen);
  const { state: hasRecording } = useBoard(({ recording }) => recording.hasRecording);
  return (
    <BoardButton
      label={formatMessage({ id: 'tracks.label' })}
      icon={icon}
      chosen={isOpen || undefined}
      aria-expanded={isOpen}
      disabled={!hasRecording && !isOpen}
      tooltipPlacement="bottom"
      onPress={toggleTracks}
    />
  );
}
