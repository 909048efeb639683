import { useCallback, useEffect, useRef, useState } from 'react';
import type { ProfileLink, WindowName } from '#common';
import { classes } from '#design';
import { bridged } from '../bridged-window.ts';
import { useFeatureFlags, useFeatureFlagsLogger, useLocalization, useNativeMessages } from '../messages/index.ts';
import { appActions, useAppStore } from '../store/index.ts';
import { MainMenu, type MainMenuProps } from './bar/main-menu.tsx';
import { launcherHub } from './launcher-hub.ts';
import { MoreMenu } from './popups/more-menu.tsx';
import { UserMenu } from './popups/user-menu.tsx';
import { useCloseHandshake } from './use-close-handshake.ts';
import './launcher.css';

type Platform = Pick<
  MainMenuProps,
  'openExternalLink' | 'getProcessPlatform' | 'isAppInstalled' | 'openScreenCapturePermissionWindow'
>;

export interface LauncherAppProps extends Platform {
  onMessageInterfaceReady: () => void;
  onFeatureFlagInterfaceReady: () => void;
  localizationData: (texts: Readonly<Record<string, string>>) => void;
  /** Called when the pointer is over a part of the launcher. */
  onHandleInput: () => void;
  onIgnoreInput: () => void;
  onMinimize: () => void;
  openAboutWindow: () => void;
  openProfileLink: (link: ProfileLink) => void;
  togglePanelSettings: () => void;
  openExternalLink: (window: WindowName, link: string) => void;
}

/** The launcher: the bar and its popups, how they open and close, and the keyboard focus. */
export function LauncherApp(props: LauncherAppProps) {
  const { onMinimize, onHandleInput, onIgnoreInput, openExternalLink } = props;
  useNativeMessages(props);
  useLocalization(props);
  useFeatureFlags(props);
  useFeatureFlagsLogger();
  const { showMenu, showUserMenu, showMoreMenu, showAppsMenu } = useAppStore(({ menu }) => menu);
  const isSubMenuOpen = showUserMenu || showMoreMenu || showAppsMenu;
  const root = useRef<HTMLDivElement>(null);
  const hideMenu = useCallback(() => onMinimize(), [onMinimize]);
  const closeComplete = useCloseHandshake(showMenu);

  useEffect(() => {
    launcherHub.connect().catch((error) => console.error('No connection to the widget hub yet:', error));
    return () => {
      launcherHub.destroy().catch((error) => console.error('The widget hub could not be let go:', error));
    };
  }, []);

  useEffect(() => {
    bridged.deskhost?.onMenuStateChange(showMenu);
  }, [showMenu]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the menu's state brings the focus back too
  useEffect(() => {
    if (!isSubMenuOpen) root.current?.focus();
  }, [isSubMenuOpen, showMenu]);

  const pointerHasMoved = usePointerMoved(showMenu);

  const pointer = { onMouseEnter: onHandleInput, onMouseLeave: onIgnoreInput, onHideMenu: hideMenu };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the frame rests with the focus, so that Escape reaches it
    <div
      ref={root}
      id="quilvane-app"
      className={classes(pointerHasMoved && 'pointer-moved')}
      data-testid="quilvane-app"
      tabIndex={-1}
      onKeyUp={({ key }) => {
        // Uses the state of the last rendering: a popup that this key press has just closed still counts as open.
        if (key !== 'Escape' || !showMenu || isSubMenuOpen) return;
        appActions.menu.setShowMenu(false);
        hideMenu();
      }}
    >
      <main aria-label="Quilvane Tessaro">
        <MainMenu
          {...pointer}
          isOpen={showMenu}
          isSubMenuOpen={isSubMenuOpen}
          openExternalLink={openExternalLink}
          getProcessPlatform={props.getProcessPlatform}
          isAppInstalled={props.isAppInstalled}
          openScreenCapturePermissionWindow={props.openScreenCapturePermissionWindow}
          onCloseAnimationComplete={closeComplete}
        />
      </main>
      <UserMenu {...pointer} isVisible={showUserMenu} openProfileLink={props.openProfileLink} />
      <MoreMenu
        {...pointer}
        isVisible={showMoreMenu}
        openAboutWindow={props.openAboutWindow}
        openExternalLink={openExternalLink}
        togglePanelSettings={props.togglePanelSettings}
      />
    </div>
  );
}

/**
 * Returns whether the pointer has moved since the launcher opened. Until then the browser assumes its previous
 * position, and would highlight the tool that was pressed there.
 */
function usePointerMoved(isOpen: boolean): boolean {
  const [hasMoved, setMoved] = useState(false);
  useEffect(() => {
    if (!isOpen) return;
    const listening = new AbortController();
    const moved = ({ isTrusted }: PointerEvent) => isTrusted && setMoved(true);
    addEventListener('pointermove', moved, { signal: listening.signal });
    return () => {
      listening.abort();
      setMoved(false);
    };
  }, [isOpen]);
  return hasMoved;
}
