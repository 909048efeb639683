import rect from '@mdi/svg/svg/crop-free.svg';
import knife from '@mdi/svg/svg/knife.svg';
import free from '@mdi/svg/svg/lasso.svg';
import { useFormatter } from '#i18n/whiteboard';
import { CutOutMode } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { Choices, Glyph } from '../controls/index.ts';

const modes = [
  [CutOutMode.Free, 'cutOut.free', free],
  [CutOutMode.Rect, 'cutOut.rect', rect],
  [CutOutMode.Knife, 'cutOut.knife', knife],
] as const;

export function CutOutOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig.cutOutMode);
  return (
    <Choices
      label={formatMessage({ id: 'tool.cutOut' })}
      value={state}
      choices={modes.map(([value, id, icon]) => ({
        value,
        label: formatMessage({ id }),
        picture: <Glyph source={icon} />,
      }))}
      onChoose={(mode) => board.setTools((tools) => tools.setCutOutMode(mode))}
    />
  );
}
