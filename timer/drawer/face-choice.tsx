import { TavloRadio } from '#design';
import { useFormatter } from '#i18n/timer';

interface Props {
  name: string;
  /** Of the two buttons: digits, dial. */
  ids: readonly [digital: string, analog: string];
  isAnalog: boolean;
  onChange: (isAnalog: boolean) => void;
}

/** Digits, or hands on a dial. */
export function FaceChoice({ name, ids, isAnalog, onChange }: Props) {
  const { formatMessage } = useFormatter();
  return (
    <TavloRadio
      row
      name={name}
      options={[
        { id: ids[0], value: 'digital', label: formatMessage({ id: 'settings.timer.digital' }) },
        { id: ids[1], value: 'analog', label: formatMessage({ id: 'settings.timer.analog' }) },
      ]}
      value={isAnalog ? 'analog' : 'digital'}
      onChange={({ target }) => onChange(target.value === 'analog')}
    />
  );
}
