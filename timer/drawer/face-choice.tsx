import { TavloRadio } from '#design';
import { useFormatter } from '#i18n/timer';

interface Props {
  name: string;
  /** Ids of the two buttons. */
  ids: readonly [digital: string, analog: string];
  isAnalog: boolean;
  onChange: (isAnalog: boolean) => void;
}

/** Chooses between a digital and an analog face. */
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
