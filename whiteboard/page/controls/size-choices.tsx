import { useFormatter } from '#i18n/whiteboard';
import { sizeNames } from '../tools/inks.ts';
import { Choices } from './choices.tsx';

interface SizeChoicesProps {
  sizes: readonly number[];
  value: number;
  onChoose: (size: number) => void;
}

/** The diameters of the four dots (style pixels). */
const dots = [5, 9, 14, 20];

export function SizeChoices({ sizes, value, onChoose }: SizeChoicesProps) {
  const { formatMessage } = useFormatter();
  return (
    <Choices
      label={formatMessage({ id: 'size.label' })}
      value={value}
      choices={sizes.map((size, index) => ({
        value: size,
        label: formatMessage({ id: sizeNames[index]! }),
        picture: <span className="Dot" style={{ width: dots[index], height: dots[index] }} />,
      }))}
      onChoose={onChoose}
    />
  );
}
