/*
 * Builds the toolbar's insert button, whose popup offers whatever can currently be put on the
 * board. A static table gives each entry its name, icon, conditions and action. On each render the
 * table is filtered by the board's visibility state and enabled feature flags, and pressing an
 * entry runs its action with the board and closes the popup.
 */
import halfProtractor from '@mdi/svg/svg/angle-acute.svg';
import fullProtractor from '@mdi/svg/svg/circle-double.svg';
import file from '@mdi/svg/svg/file-image-plus-outline.svg';
import film from '@mdi/svg/svg/filmstrip.svg';
import equation from '@mdi/svg/svg/function-variant.svg';
import compass from '@mdi/svg/svg/math-compass.svg';
import sound from '@mdi/svg/svg/music.svg';
import stickyNote from '@mdi/svg/svg/note-outline.svg';
import insert from '@mdi/svg/svg/plus.svg';
import ruler from '@mdi/svg/svg/ruler.svg';
import setSquare from '@mdi/svg/svg/ruler-square.svg';
import placeholder from '@mdi/svg/svg/selection-drag.svg';
import camera from '@mdi/svg/svg/video-outline.svg';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { PlaceholderType, type VisibilityState, type WhiteboardSDK } from '#whiteboard';
import { type Board, useBoard } from '../board/index.ts';
import { BoardButton, PopupButton } from '../controls/index.ts';
import { videoTypes } from '../files/choose-files.ts';
import { insertCamera } from '../media/insert-camera.ts';

interface Insertable {
  name: WhiteboardMessageId;
  icon: string;
  flag: keyof VisibilityState;
  /** The feature flag that it needs. */
  feature?: 'equationEditorFlag' | 'drawingInstrumentsFlag';
  /**
   * The result is ignored, so an action may return a promise, but nothing here waits for it or
   * handles its failure.
   */
  insert: (board: Board) => unknown;
}

/** Everything that can be put on the board with one press. */
const insertables: readonly Insertable[] = [
  { name: 'insert.file', icon: file, flag: 'showInsertTool', insert: ({ files }) => files.choose() },
  {
    name: 'insert.video',
    icon: film,
    flag: 'showInsertTool',
    insert: ({ files }) => files.choose(undefined, videoTypes),
  },
  {
    name: 'insert.audio',
    icon: sound,
    flag: 'showInsertTool',
    insert: ({ files }) => files.choose(undefined, ['audio/*']),
  },
  { name: 'insert.camera', icon: camera, flag: 'showInsertTool', insert: insertCamera },
  {
    name: 'insert.placeholder',
    icon: placeholder,
    flag: 'showInsertTool',
    insert: ({ sdk }) => sdk.import.insertPlaceholder({ placeholderType: PlaceholderType.Document }),
  },
  {
    name: 'insert.stickyNote',
    icon: stickyNote,
    flag: 'showInsertTool',
    insert: ({ sdk }) => sdk.import.insertStickyNote({ shouldActivate: true }),
  },
  {
    name: 'insert.equation',
    icon: equation,
    flag: 'showMathTools',
    feature: 'equationEditorFlag',
    insert: ({ sdk }) => sdk.import.insertEquation({ shouldActivate: true }),
  },
  instrument('insert.ruler', ruler, (board) => board.insertRuler()),
  instrument('insert.setSquare', setSquare, (board) => board.insertSetSquare()),
  instrument('insert.halfProtractor', halfProtractor, (board) => board.insertHalfProtractor()),
  instrument('insert.fullProtractor', fullProtractor, (board) => board.insertFullProtractor()),
  instrument('insert.compass', compass, (board) => board.insertCompass()),
];

export function InsertButton() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ visibility }) => visibility);
  const { allEnabledFlags } = useBoard(({ settings }) => settings).state;
  // Looks up in two steps: `feature` names a setting, and the value of that setting has to be
  // among the enabled flags. Entries without a feature pass.
  const isOn = ({ feature }: Insertable) => !feature || allEnabledFlags.includes(board.sdk.settings[feature]);
  // Both conditions have to hold. With `showInsertTool` on and `showMathTools` off, the six
  // entries from file to sticky note remain, whatever the feature flags say.
  const offered = insertables.filter((each) => state[each.flag] && isOn(each));
  // Returns nothing at all, so that no divider is left behind without a button. The hooks have to
  // stay above this line, because React needs them to run in the same order on every render.
  if (offered.length === 0) return null;
  return (
    <>
      <hr />
      <PopupButton
        ref={(button) => {
          // React passes null when the button goes away, and the board then drops its reference
          // instead of keeping a removed element.
          board.insertButton = button ?? undefined;
        }}
        label={formatMessage({ id: 'insert.label' })}
        icon={insert}
        align="end"
        popupClassName="InsertMenu"
        popup={(close) =>
          offered.map(({ name, icon, insert }) => (
            <BoardButton
              key={name}
              label={formatMessage({ id: name })}
              icon={icon}
              labelled
              onPress={() => {
                // The popup closes right after the action is started, even if the action goes on
                // asynchronously. If the action throws at once, the popup stays open.
                insert(board);
                close();
              }}
            />
          ))
        }
      />
    </>
  );
}

/**
 * Makes the entry for a drawing instrument. All of them share one visibility flag and one feature
 * flag, so they appear and disappear together. It has to remain a function declaration:
 * `insertables` calls it while the module loads, before this point is reached, and a `const` would
 * not be initialized yet.
 */
function instrument(
  name: WhiteboardMessageId,
  icon: string,
  insert: (board: WhiteboardSDK['import']) => unknown,
): Insertable {
  const feature = 'drawingInstrumentsFlag';
  return { name, icon, flag: 'showMathTools', feature, insert: ({ sdk }) => insert(sdk.import) };
}
