import { ProfileLink } from '#common';
import { appActions } from '../../store/index.ts';
import { type PopupEvents, type PopupItem, PopupMenu } from './popup-menu.tsx';

interface UserMenuProps extends PopupEvents {
  isVisible: boolean;
  openProfileLink?: (link: ProfileLink) => void;
}

const links = [
  ['dashboard', 'icon-home', ProfileLink.DASHBOARD],
  ['account', 'icon-user-alt-fill', ProfileLink.ACCOUNT],
  ['signout', 'icon-sign-out', ProfileLink.LOGOUT],
] as const;

/** Opens the pages of the teacher's account. */
export function UserMenu({ isVisible, openProfileLink, ...events }: UserMenuProps) {
  if (!isVisible) return null;
  const items = links.map(
    ([name, icon, link]): PopupItem => ({
      id: `user-menu-${name}`,
      icon,
      label: `menu.user.${name}`,
      onSelect: () => openProfileLink?.(link),
    }),
  );
  const close = () => appActions.menu.setShowUserMenu(false);
  return <PopupMenu {...events} id="user-menu" className="UserMenuPopup" items={items} onClose={close} />;
}
