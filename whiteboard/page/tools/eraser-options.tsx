import clear from '@mdi/svg/svg/broom.svg';
import { TavloSwitch } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard, useIsGuest } from '../board/index.ts';
import { BoardButton, SizeChoices } from '../controls/index.ts';
import { eraserSizes } from './inks.ts';

export function EraserOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ toolConfig }) => toolConfig);
  const canClear = useBoard(({ actions }) => actions.canDeleteDrawings).state;
  const isGuest = useIsGuest();
  const { actions } = board.sdk;
  return (
    <>
      <SizeChoices
        sizes={eraserSizes}
        value={state.eraserThickness}
        onChoose={(size) => board.setTools((tools) => tools.setEraserThickness(size))}
      />
      <TavloSwitch
        label={formatMessage({ id: 'eraser.onlyDrawings' })}
        checked={state.eraseOnlyDrawings}
        onChange={(_, isOn) => board.setTools((tools) => tools.setEraseOnlyDrawings(isOn))}
      />
      {!isGuest && (
        <div className="OptionGroup">
          <BoardButton
            label={formatMessage({ id: 'eraser.clear' })}
            icon={clear}
            labelled
            disabled={!canClear}
            onPress={() => actions.deleteDrawings()}
          />
        </div>
      )}
    </>
  );
}
