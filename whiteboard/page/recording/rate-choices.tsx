import { useFormatter } from '#i18n/whiteboard';
import { RecordingRate } from '#platform/engine';
import { Choices } from '../controls/index.ts';

interface RateChoicesProps {
  /** Nothing where one is just to be given. */
  value: RecordingRate | undefined;
  onChoose: (rate: RecordingRate) => void;
}

/** How many times as fast as usual something plays. */
export function RateChoices({ value, onChoose }: RateChoicesProps) {
  const { formatMessage } = useFormatter();
  const choices = Object.values(RecordingRate).map((rate) => {
    const label = formatMessage({ id: 'recording.times' }, { rate });
    return { value: rate, label, picture: <span dir="ltr">{label}</span> };
  });
  return (
    <Choices
      label={formatMessage({ id: 'recording.rate' })}
      className="worded"
      choices={choices}
      value={value}
      onChoose={onChoose}
    />
  );
}
