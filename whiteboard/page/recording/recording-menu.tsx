import remove from '@mdi/svg/svg/delete-outline.svg';
import more from '@mdi/svg/svg/dots-vertical.svg';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { RecordingMode } from '#platform/engine';
import { useBoard } from '../board/index.ts';
import { BoardButton, Choices, PopupButton } from '../controls/index.ts';

const modes: readonly (readonly [RecordingMode, WhiteboardMessageId])[] = [
  [RecordingMode.Mix, 'recording.mix'],
  [RecordingMode.Overwrite, 'recording.overwrite'],
  [RecordingMode.Insert, 'recording.insert'],
];

/**
 * Chooses whether a recording that starts in the middle replaces the rest or is inserted, and deletes the recording.
 */
export function RecordingMenu() {
  const { formatMessage } = useFormatter();
  const { board, state: mode } = useBoard(({ recording }) => recording.mode);
  const { state: canRemove } = useBoard(({ slides }) => slides.canRemoveRecording);
  const label = formatMessage({ id: 'recording.mode' });
  return (
    <PopupButton
      label={formatMessage({ id: 'recording.more' })}
      icon={more}
      align="end"
      popupClassName="RecordingMenu"
      tooltipPlacement="bottom"
      popup={(close) => (
        <>
          <h3>{label}</h3>
          <Choices
            label={label}
            className="worded"
            choices={modes.map(([value, id]) => ({
              value,
              label: formatMessage({ id }),
              picture: formatMessage({ id }),
            }))}
            value={mode}
            onChoose={(next) => board.sdk.recording.setMode(next)}
          />
          <BoardButton
            label={formatMessage({ id: 'recording.remove' })}
            icon={remove}
            labelled
            disabled={!canRemove}
            onPress={() => {
              close();
              board.sdk.slides.removeRecording();
            }}
          />
        </>
      )}
    />
  );
}
