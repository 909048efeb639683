import halfProtractor from '@mdi/svg/svg/angle-acute.svg';
import fullProtractor from '@mdi/svg/svg/circle-double.svg';
import compass from '@mdi/svg/svg/math-compass.svg';
import stickyNote from '@mdi/svg/svg/note-outline.svg';
import insert from '@mdi/svg/svg/plus.svg';
import ruler from '@mdi/svg/svg/ruler.svg';
import setSquare from '@mdi/svg/svg/ruler-square.svg';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import type { VisibilityState, WhiteboardSDK } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, PopupButton } from '../controls/index.ts';

interface Insertable {
  name: WhiteboardMessageId;
  icon: string;
  flag: keyof VisibilityState;
  insert: (sdk: WhiteboardSDK) => unknown;
}

/** What is put on the board with one press. */
const insertables: readonly Insertable[] = [
  {
    name: 'insert.stickyNote',
    icon: stickyNote,
    flag: 'showInsertTool',
    insert: (sdk) => sdk.import.insertStickyNote({ shouldActivate: true }),
  },
  { name: 'insert.ruler', icon: ruler, flag: 'showMathTools', insert: (sdk) => sdk.import.insertRuler() },
  { name: 'insert.setSquare', icon: setSquare, flag: 'showMathTools', insert: (sdk) => sdk.import.insertSetSquare() },
  {
    name: 'insert.halfProtractor',
    icon: halfProtractor,
    flag: 'showMathTools',
    insert: (sdk) => sdk.import.insertHalfProtractor(),
  },
  {
    name: 'insert.fullProtractor',
    icon: fullProtractor,
    flag: 'showMathTools',
    insert: (sdk) => sdk.import.insertFullProtractor(),
  },
  { name: 'insert.compass', icon: compass, flag: 'showMathTools', insert: (sdk) => sdk.import.insertCompass() },
];

export function InsertButton() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ visibility }) => visibility);
  const { allEnabledFlags } = useBoard(({ settings }) => settings).state;
  const hasInstruments = allEnabledFlags.includes(board.sdk.settings.drawingInstrumentsFlag);
  const offered = insertables.filter(({ flag }) => state[flag] && (flag !== 'showMathTools' || hasInstruments));
  if (offered.length === 0) return null;
  return (
    <>
      <hr />
      <PopupButton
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
                insert(board.sdk);
                close();
              }}
            />
          ))
        }
      />
    </>
  );
}
