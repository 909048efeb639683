import { useFormatter } from '#i18n/whiteboard';
import { RecordingRate } from '#platform/engine';
import { useBoard } from '../board/index.ts';
import { Choices, PopupButton } from '../controls/index.ts';

/** How fast the recording plays. */
export function RateButton() {
  const formatter = useFormatter();
  const { board, state: rate } = useBoard(({ recording }) => recording.rate);
  const label = formatter.formatMessage({ id: 'recording.rate' });
  const textOf = (value: number) => formatter.formatMessage({ id: 'recording.times' }, { rate: value });
  return (
    <PopupButton
      label={label}
      className="RateButton"
      tooltipPlacement="bottom"
      popup={(close) => (
        <Choices
          label={label}
          className="worded"
          choices={Object.values(RecordingRate).map((value) => ({
            value,
            label: textOf(value),
            picture: <span dir="ltr">{textOf(value)}</span>,
          }))}
          value={rate}
          onChoose={(next) => {
            board.sdk.recording.setRate(next);
            close();
          }}
        />
      )}
    >
      <span dir="ltr">{textOf(rate)}</span>
    </PopupButton>
  );
}
