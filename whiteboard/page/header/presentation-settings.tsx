import settings from '@mdi/svg/svg/cog-outline.svg';
import { useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { BoardButton } from '../controls/index.ts';
import { SettingsDialog } from '../dialogs/settings-dialog.tsx';

/** Replaces the header while the board is for presenting: the way back to everything else. */
export function PresentationSettings() {
  const { formatMessage } = useFormatter();
  const [isOpen, setOpen] = useState(false);
  return (
    <header className="BoardBar PresentationSettings">
      <BoardButton
        label={formatMessage({ id: 'menu.settings' })}
        icon={settings}
        className="small"
        tooltipPlacement="bottom"
        onPress={() => setOpen(true)}
      />
      {isOpen && <SettingsDialog onClose={() => setOpen(false)} />}
    </header>
  );
}
