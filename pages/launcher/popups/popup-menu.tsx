import { useEffect, useRef } from 'react';
import { classes } from '#design';
import { type SuiteMessageId, useFormatter } from '#i18n/suite';
import { appActions, MenuNavigationMode, useAppStore } from '../../store/index.ts';
import { usePress } from '../use-press.ts';

export interface PopupItem {
  id: string;
  /** The name of a glyph in the icon font. */
  icon: string;
  label: SuiteMessageId;
  onSelect: () => void;
}

export interface PopupEvents {
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  onHideMenu: () => void;
}

interface PopupMenuProps extends PopupEvents {
  id: string;
  className: string;
  items: readonly PopupItem[];
  /** Closes this popup, but not the bar. */
  onClose: () => void;
}

/** A short list of actions above the button that opened it. */
export function PopupMenu({ id, className, items, onClose, onMouseEnter, onMouseLeave, onHideMenu }: PopupMenuProps) {
  const popup = useRef<HTMLDivElement>(null);
  const mode = useAppStore(({ menu }) => menu.menuNavigationMode);
  const first = items[0]?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new first item takes the focus
  useEffect(() => {
    popup.current?.focus();
    if (mode === MenuNavigationMode.Keyboard) popup.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus();
  }, [mode, first]);

  const close = (by: MenuNavigationMode) => {
    appActions.menu.setMenuNavigationMode(by);
    onClose();
  };
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only tells whether the pointer is over the popup */}
      <div onMouseEnter={onMouseEnter} onMouseLeave={onMouseLeave}>
        <div
          ref={popup}
          id={id}
          data-testid={id}
          className={`Popup ${className}`}
          role="menu"
          tabIndex={-1}
          onKeyUp={({ key, target, currentTarget }) => {
            const isOnPopup = target === currentTarget && (key === 'Enter' || key === ' ');
            if (key === 'Escape' || isOnPopup) close(MenuNavigationMode.Keyboard);
          }}
        >
          {items.map((item) => (
            <PopupMenuItem key={item.id} {...item} onClose={close} />
          ))}
        </div>
      </div>
      <div
        className="Background"
        role="none"
        onPointerDown={() => {
          close(MenuNavigationMode.Pointer);
          appActions.menu.setShowMenu(false);
          onHideMenu();
        }}
      />
    </>
  );
}

function PopupMenuItem({
  id,
  icon,
  label,
  onSelect,
  onClose,
}: PopupItem & { onClose: (by: MenuNavigationMode) => void }) {
  const { formatMessage } = useFormatter();
  const { held, handlers } = usePress((by) => {
    onSelect();
    onClose(by);
  });
  return (
    <div
      {...handlers}
      id={id}
      data-testid={id}
      className={classes('PopupItem', held && 'active')}
      role="menuitem"
      tabIndex={0}
    >
      <i className={icon} aria-hidden />
      <span className="large-regular-text">{formatMessage({ id: label })}</span>
    </div>
  );
}
