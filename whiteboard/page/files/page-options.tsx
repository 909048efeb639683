import column from '@mdi/svg/svg/arrow-expand-down.svg';
import row from '@mdi/svg/svg/arrow-expand-right.svg';
import stack from '@mdi/svg/svg/layers-outline.svg';
import lock from '@mdi/svg/svg/lock-outline.svg';
import slides from '@mdi/svg/svg/view-carousel-outline.svg';
import grid from '@mdi/svg/svg/view-grid-outline.svg';
import { TavloSwitch } from '#design';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { DocumentImportMode, type ImportLockOptions } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { Choices, Glyph, PopupButton } from '../controls/index.ts';

const modes: readonly (readonly [DocumentImportMode, WhiteboardMessageId, string])[] = [
  [DocumentImportMode.SeparateSlides, 'pages.separate', slides],
  [DocumentImportMode.Grid, 'pages.grid', grid],
  [DocumentImportMode.Vertical, 'pages.column', column],
  [DocumentImportMode.Horizontal, 'pages.row', row],
  [DocumentImportMode.DiagonalStack, 'pages.stack', stack],
];

const locks: readonly (readonly [keyof ImportLockOptions, WhiteboardMessageId])[] = [
  ['transformationLocked', 'action.toggleLockTransformation'],
  ['xTranslationLocked', 'action.toggleLockHorizontal'],
  ['yTranslationLocked', 'action.toggleLockVertical'],
  ['rotationLocked', 'action.toggleLockRotation'],
  ['scaleLocked', 'action.toggleLockScale'],
  ['rotationSnappingEnabled', 'action.toggleRotationSnapping'],
];

/** How the pages are placed on the board, and whether they are locked. */
export function PageOptions() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ documentPreview }) => documentPreview);
  const { documentPreview } = board.sdk;
  const offered = modes.filter(
    ([mode]) => mode !== DocumentImportMode.SeparateSlides || !state.previewingForPlaceholder,
  );
  return (
    <div className="PageOptions">
      <Choices
        className="worded"
        label={formatMessage({ id: 'pages.arrangement' })}
        value={state.importMode}
        choices={offered.map(([value, id, icon]) => ({
          value,
          label: formatMessage({ id }),
          picture: (
            <>
              <Glyph source={icon} mirrored />
              {formatMessage({ id })}
            </>
          ),
        }))}
        onChoose={(mode) => board.files.arrangePages(mode)}
      />
      <PopupButton
        label={formatMessage({ id: 'actions.lock' })}
        icon={lock}
        align="end"
        chosen={Object.values(state.importLockOptions).some(Boolean)}
        popupClassName="PageLocks"
        popup={() =>
          locks.map(([name, id]) => (
            <TavloSwitch
              key={name}
              label={formatMessage({ id })}
              checked={state.importLockOptions[name]}
              onChange={() => documentPreview.toggleImportLockOption(name)}
            />
          ))
        }
      />
    </div>
  );
}
