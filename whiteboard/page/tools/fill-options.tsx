import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { ColorChoices } from '../controls/index.ts';
import { inks } from './inks.ts';

export function FillOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig.floodFillColorHex);
  return (
    <ColorChoices
      label={formatMessage({ id: 'color.label' })}
      colors={inks}
      value={state}
      onChoose={(color) => board.setTools((tools) => tools.setFloodFillColorHex(color))}
    />
  );
}
