import { HelpUrl, WindowName } from '#common';
import { appActions, useAppStore } from '../../store/index.ts';
import { type PopupEvents, type PopupItem, PopupMenu } from './popup-menu.tsx';

interface MoreMenuProps extends PopupEvents {
  isVisible: boolean;
  openAboutWindow?: () => void;
  openExternalLink?: (window: WindowName, link: string) => void;
  togglePanelSettings?: () => void;
}

/** The menu for the suite itself, not for one of its tools. */
export function MoreMenu(props: MoreMenuProps) {
  const { isVisible, openAboutWindow, openExternalLink, togglePanelSettings, ...events } = props;
  const hasPanel = useAppStore(({ menu }) => menu.isHIDPanelConnected);
  if (!isVisible) return null;
  const item = (
    name: string,
    icon: string,
    label: 'settings' | 'about' | 'learn' | 'support',
    onSelect: () => void,
  ): PopupItem => ({
    id: `more-menu-${name}`,
    icon,
    label: `menu.more.${label}`,
    onSelect,
  });
  const items = [
    ...(hasPanel ? [item('panel-settings', 'icon-settings', 'settings', () => togglePanelSettings?.())] : []),
    item('about', 'icon-info', 'about', () => openAboutWindow?.()),
    item('learn', 'icon-academy', 'learn', () => openExternalLink?.(WindowName.MAIN, HelpUrl.LEARN)),
    item('support', 'icon-support', 'support', () => openExternalLink?.(WindowName.MAIN, HelpUrl.SUPPORT)),
  ];
  const close = () => appActions.menu.setShowMoreMenu(false);
  return <PopupMenu {...events} id="more-menu" className="MoreMenuPopup" items={items} onClose={close} />;
}
