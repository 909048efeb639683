import camera from '@mdi/svg/svg/camera-outline.svg';
import settings from '@mdi/svg/svg/cog-outline.svg';
import save from '@mdi/svg/svg/content-save-outline.svg';
import newBoard from '@mdi/svg/svg/file-document-plus-outline.svg';
import pictures from '@mdi/svg/svg/file-image-outline.svg';
import pdf from '@mdi/svg/svg/file-pdf-box.svg';
import open from '@mdi/svg/svg/folder-open-outline.svg';
import help from '@mdi/svg/svg/help-circle-outline.svg';
import menu from '@mdi/svg/svg/menu.svg';
import addSlides from '@mdi/svg/svg/plus-box-multiple-outline.svg';
import { useState } from 'react';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { boardStore, useBoard } from '../board/index.ts';
import { BoardButton, PopupButton } from '../controls/index.ts';
import { ExportDialog } from '../export/export-dialog.tsx';
import type { ExportFormat } from '../export/formats.ts';
import { chooseFiles } from '../files/choose-files.ts';
import { saveFile } from '../files/save-file.ts';
import { OpenDialog } from './open-dialog.tsx';

const boardEnding = '.zenthra';
/** Older lessons are converted if possible. */
const boardEndings = [boardEnding, '.plexio', '.kdx', '.iwb', '.vzr'];

type Entry = readonly [WhiteboardMessageId, icon: string, press: () => void];

export function BoardMenu() {
  const { formatMessage } = useFormatter();
  const { board, state: isVisiting } = useBoard((state) => state.isVisiting);
  const [dialog, setDialog] = useState<'open' | ExportFormat>();
  const close = () => setDialog(undefined);
  const { boards, sdk } = board;
  const { helpAddress } = board.host;

  const openFile = async () => {
    const [file] = await chooseFiles(boardEndings, false);
    if (!file) return;
    close();
    await board.files.watch([file], () => boards.openFile(file));
  };
  const saveBoard = async () => {
    await board.completeFiles();
    const file = await sdk.exportProject();
    if (file) saveFile(file, (sdk.metadata.name || formatMessage({ id: 'menu.label' })) + boardEnding);
  };
  const own: readonly Entry[] = [
    ['menu.newBoard', newBoard, () => boards.startNew()],
    ['menu.open', open, () => setDialog('open')],
  ];
  const entries: readonly Entry[] = [
    // On somebody else's board these commands are missing.
    ...(isVisiting ? [] : own),
    ['menu.addSlides', addSlides, () => void board.files.choose(undefined, [boardEnding])],
    ['menu.saveFile', save, saveBoard],
    ['menu.exportPdf', pdf, () => setDialog('pdf')],
    ['menu.exportPictures', pictures, () => setDialog('pictures')],
    ['menu.camera', camera, () => board.placeRecordingFrame()],
    ['menu.settings', settings, () => boardStore.setState({ hasSettingsOpen: true })],
    ...(helpAddress === undefined ? [] : [['menu.help', help, () => board.host.openLink(helpAddress)] as const]),
  ];
  return (
    <>
      <PopupButton
        label={formatMessage({ id: 'menu.label' })}
        icon={menu}
        align="start"
        tooltipPlacement="bottom"
        popup={(close) =>
          entries.map(([id, icon, press]) => (
            <BoardButton
              key={id}
              label={formatMessage({ id })}
              icon={icon}
              labelled
              onPress={() => {
                close();
                press();
              }}
            />
          ))
        }
      />
      {dialog === 'open' && <OpenDialog onFile={openFile} onClose={close} />}
      {(dialog === 'pdf' || dialog === 'pictures') && <ExportDialog format={dialog} onClose={close} />}
    </>
  );
}
