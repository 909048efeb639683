import { useFormatter } from '#i18n/whiteboard';
import { RecordingRate } from '#platform/engine';
import { Choices } from '../controls/index.ts';

interface RateChoicesProps {
  /** Undefined if no speed is selected. */
  value: RecordingRate | undefined;
  onChoose: (rate: RecordingRate) => void;
}

/** Choices for the speed, as a multiple of the normal one. */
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
