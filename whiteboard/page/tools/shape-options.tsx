import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { ColorChoices, SizeChoices } from '../controls/index.ts';
import { inks, lineSizes } from './inks.ts';

export function ShapeOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig);
  const { toolConfig } = board.sdk;
  return (
    <>
      <ColorChoices
        label={formatMessage({ id: 'shape.border' })}
        colors={inks}
        value={state.shapeBorderColorHex}
        onChoose={(color) => toolConfig.setShapeBorderColorHex(color)}
      />
      <SizeChoices
        sizes={lineSizes}
        value={state.shapeBorderWidth}
        onChoose={(width) => toolConfig.setShapeBorderWidth(width)}
      />
    </>
  );
}
