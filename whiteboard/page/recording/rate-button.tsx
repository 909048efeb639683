import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { PopupButton } from '../controls/index.ts';
import { RateChoices } from './rate-choices.tsx';

/** Chooses the speed of playback. */
export function RateButton() {
  const { formatMessage } = useFormatter();
  const { board, state: rate } = useBoard(({ recording }) => recording.rate);
  return (
    <PopupButton
      label={formatMessage({ id: 'recording.rate' })}
      className="RateButton"
      tooltipPlacement="bottom"
      popup={(close) => (
        <RateChoices
          value={rate}
          onChoose={(next) => {
            board.sdk.recording.setRate(next);
            close();
          }}
        />
      )}
    >
      <span dir="ltr">{formatMessage({ id: 'recording.times' }, { rate })}</span>
    </PopupButton>
  );
}
