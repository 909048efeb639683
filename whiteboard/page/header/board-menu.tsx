import camera from '@mdi/svg/svg/camera-outline.svg';
import settings from '@mdi/svg/svg/cog-outline.svg';
import newBoard from '@mdi/svg/svg/file-document-plus-outline.svg';
import pictures from '@mdi/svg/svg/file-image-outline.svg';
import pdf from '@mdi/svg/svg/file-pdf-box.svg';
import help from '@mdi/svg/svg/help-circle-outline.svg';
import menu from '@mdi/svg/svg/menu.svg';
import { useState } from 'react';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { WhiteboardTool } from '#whiteboard';
import { board } from '../board/index.ts';
import { BoardButton, PopupButton } from '../controls/index.ts';
import { SettingsDialog } from '../dialogs/settings-dialog.tsx';
import { ExportDialog } from '../export/export-dialog.tsx';
import type { ExportFormat } from '../export/formats.ts';

const helpAddress = 'https://support.quilvane.example/';

export function BoardMenu() {
  const { formatMessage } = useFormatter();
  const [hasSettings, setSettings] = useState(false);
  const [exported, setExported] = useState<ExportFormat>();
  const entries: readonly (readonly [WhiteboardMessageId, string, () => void])[] = [
    ['menu.newBoard', newBoard, () => board.clear()],
    ['menu.exportPdf', pdf, () => setExported('pdf')],
    ['menu.exportPictures', pictures, () => setExported('pictures')],
    ['menu.camera', camera, () => board.takeUp(WhiteboardTool.Camera)],
    ['menu.settings', settings, () => setSettings(true)],
    ['menu.help', help, () => board.host.openLink(helpAddress)],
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
      {exported && <ExportDialog format={exported} onClose={() => setExported(undefined)} />}
      {hasSettings && <SettingsDialog onClose={() => setSettings(false)} />}
    </>
  );
}
