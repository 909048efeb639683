import settings from '@mdi/svg/svg/cog-outline.svg';
import { useFormatter } from '#i18n/whiteboard';
import { boardStore } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';

/** Replaces the header while the board is for presenting: the way back to everything else. */
export function PresentationSettings() {
  const { formatMessage } = useFormatter();
  return (
    <header className="BoardBar PresentationSettings">
      <BoardButton
        label={formatMessage({ id: 'menu.settings' })}
        icon={settings}
        className="small"
        tooltipPlacement="bottom"
        onPress={() => boardStore.setState({ hasSettingsOpen: true })}
      />
    </header>
  );
}
