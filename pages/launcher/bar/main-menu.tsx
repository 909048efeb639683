/*
 * Puts together the bar, the Apps popup, drag and drop and the launching of tools. The store knows
 * which popup is open and which tool is requested, `useMenuLayout` supplies the order and position
 * of the tools, and `useLaunch` starts them. A tool on the bar is launched directly, while one in
 * the popup arrives through `showApp` and an effect. Closing happens in two steps: the focus
 * leaves the bar as soon as `isOpen` is false, but `onBarGone` is called only when the closing
 * animation is complete.
 */
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { Tool } from '#common';
import { classes } from '#design';
import { useFormatter } from '#i18n/suite';
import { useSignInStatus } from '../../messages/index.ts';
import { appActions, MenuNavigationMode, useAppStore } from '../../store/index.ts';
import { AppsMenu } from '../apps-menu/apps-menu.tsx';
import { MenuDndProvider } from '../dnd/menu-dnd-provider.tsx';
import { LaunchNotices } from '../launch/launch-notices.tsx';
import { type LaunchInput, useLaunch } from '../launch/use-launch.ts';
import { AppsContainerPosition } from '../layout/menu-layout-document.ts';
import { useMenuLayout } from '../layout/use-menu-layout.ts';
import { appsMenuTools, launcherTools } from '../tools/index.ts';
import { useToolName } from '../use-tool-name.ts';
import { AppsPositionSlot } from './apps-position-slot.tsx';
import { MoreIcon } from './button-icons.tsx';
import { MenuBar } from './menu-bar.tsx';
import { ToolContainer } from './tool-container.tsx';
import { ToolItem } from './tool-item.tsx';
import { UtilityBelt } from './utility-belt.tsx';

/**
 * Takes what `useLaunch` needs except `hideMenu`, which `MainMenu` builds itself so that the store
 * and the parent both learn of it.
 */
export interface MainMenuProps extends Omit<LaunchInput, 'hideMenu'> {
  isSubMenuOpen: boolean;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  onCloseAnimationComplete: () => void;
  onHideMenu: () => void;
}

const { Left, Center, Right } = AppsContainerPosition;

/** The bar at the bottom of the screen, and the popup with the tools that aren't on it. */
export function MainMenu(props: MainMenuProps) {
  const { isOpen, isSubMenuOpen, onMouseEnter, onMouseLeave, onHideMenu, openExternalLink } = props;
  const { formatMessage } = useFormatter();
  const { menu } = appActions;
  const state = useAppStore((store) => store.menu);
  const { showUserMenu, showMoreMenu, showAppsMenu, showApp, userProfileData } = state;
  const { isSignedIn, loaded } = useSignInStatus();
  const layout = useMenuLayout({
    tools: launcherTools,
    appsMenuTools,
    isOpen,
    isSignedIn,
    signInStatusLoaded: loaded,
    profile: userProfileData,
  });
  // Shared by the launch code, a press on the background and a press outside the popup, so each of
  // them updates the store first and then tells the parent.
  const hideMenu = () => {
    menu.setShowMenu(false);
    onHideMenu();
  };
  const { launchTool, notice, closeNotice, platform, onBarGone } = useLaunch({ ...props, hideMenu });
  const nameOf = useToolName();

  // An effect event uses `launchTool` and the names of the latest render without being a
  // dependency. The effect below therefore runs for a new request, not when the language or a
  // callback changes.
  const launchRequested = useEffectEvent((tool: Tool) => launchTool(tool, nameOf(tool)));
  useEffect(() => {
    if (showApp === Tool.AppNone) return;
    launchRequested(showApp);
    // Without the reset, selecting the same tool a second time wouldn't change `showApp`, and the
    // effect wouldn't run.
    menu.resetShowApp();
  }, [showApp]);

  const container = useRef<HTMLDivElement>(null);
  const userButton = useFocusAfterPopup(showUserMenu);
  const moreButton = useFocusAfterPopup(showMoreMenu);
  const appsButton = useFocusAfterPopup(showAppsMenu);
  useEffect(() => {
    // The component can stay mounted while the menu is closed, so an element on the hidden bar
    // could otherwise keep the focus.
    if (!isOpen) letFocusGo(container.current);
  }, [isOpen]);

  // While the menu is closed or a submenu is open, the Tab key skips the tools on the bar.
  const tabIndex = isOpen && !isSubMenuOpen ? 0 : -1;
  // Shared by the four click areas, of which two are open in each position. With the tools at
  // `Left`, the two areas before the bar collapse and the two after it stay. At `Center` only the
  // outer two stay, and at `Right` only the two before the bar.
  const slot = {
    currentPosition: layout.appsContainerPosition,
    transitionsEnabled: layout.transitionsEnabled,
    onPositionChange: layout.handleAppsContainerPositionChangeAndSave,
    // `AppsPositionSlot` calls this before it changes the position, so the popups are told to
    // close before the tools move.
    onCloseSubMenus: () => {
      menu.setShowUserMenu(false);
      menu.setShowMoreMenu(false);
      menu.setShowAppsMenu(false);
    },
  };
  return (
    <MenuDndProvider
      menuBarItems={layout.menuBarOrder}
      appsMenuItems={layout.appsMenuOrder}
      onReorder={layout.handleDndReorderAndSave}
      onExpandAppsMenu={() => menu.setShowAppsMenu(true)}
      onCollapseAppsMenu={() => {
        // In pointer mode `useFocusAfterPopup` does nothing, so a popup that collapses during a
        // drag doesn't pull the focus to the Apps button.
        menu.setMenuNavigationMode(MenuNavigationMode.Pointer);
        menu.setShowAppsMenu(false);
      }}
      appsMenuVisible={showAppsMenu}
      menuVisible={isOpen}
    >
      <div id="menu-background" className="MenuBackground" role="presentation" onPointerDown={hideMenu} />
      <div
        ref={container}
        id="menu-container"
        className={classes('MenuContainer', layout.isMenuInteractive && 'interactive')}
        role="presentation"
        style={{ visibility: layout.isMenuReady ? 'visible' : 'hidden' }}
      >
        <UtilityBelt
          isOpen={isOpen}
          onMouseEnter={onMouseEnter}
          onMouseLeave={onMouseLeave}
          onCloseAnimationComplete={() => {
            props.onCloseAnimationComplete();
            onBarGone();
          }}
        >
          <ToolContainer aria-haspopup aria-expanded={showUserMenu}>
            <ToolItem
              ref={userButton}
              testId={Tool.AppUser}
              image={userProfileData?.presignedUrl || undefined}
              label={userProfileData?.displayName || ' '}
              labelEllipsis
              ariaLabelOverride={formatMessage({ id: 'aria.menu.account.label' })}
              tabIndex={tabIndex}
              isExpanded={showUserMenu}
              onSelect={menu.toggleShowUserMenu}
            />
          </ToolContainer>
          <AppsPositionSlot {...slot} targetPosition={Left} />
          <AppsPositionSlot {...slot} targetPosition={Center} collapsePosition={Left} />
          <MenuBar
            appsRef={appsButton}
            storedTools={layout.menuBarOrder}
            transitionsEnabled={layout.transitionsEnabled}
            tabIndex={tabIndex}
            isCorvelaInstalled={state.isCorvelaInstalled}
            onLaunch={launchTool}
          />
          <AppsPositionSlot {...slot} targetPosition={Center} collapsePosition={Right} />
          <AppsPositionSlot {...slot} targetPosition={Right} />
          <ToolContainer aria-haspopup aria-expanded={showMoreMenu}>
            <ToolItem
              ref={moreButton}
              testId={Tool.AppMore}
              image={MoreIcon}
              imageVariant="icon"
              label={formatMessage({ id: 'tool.more' })}
              tabIndex={tabIndex}
              isExpanded={showMoreMenu}
              onSelect={menu.toggleShowMoreMenu}
            />
          </ToolContainer>
        </UtilityBelt>
      </div>
      {showAppsMenu && (
        <AppsMenu
          anchor={appsButton}
          transitionsEnabled={layout.transitionsEnabled}
          onMouseEnter={onMouseEnter}
          onMouseLeave={onMouseLeave}
          onPressOutside={() => {
            // A press outside is pointer use, so the mode changes before the menu is hidden and no
            // button gets the focus back.
            menu.setMenuNavigationMode(MenuNavigationMode.Pointer);
            hideMenu();
          }}
        />
      )}
      <LaunchNotices notice={notice} onClose={closeNotice} platform={platform} openExternalLink={openExternalLink} />
    </MenuDndProvider>
  );
}

/**
 * Returns a ref for a popup's button. The button gets the focus, with a visible ring, when the popup was closed with
 * the keyboard.
 */
function useFocusAfterPopup(isPopupOpen: boolean): RefObject<HTMLDivElement | null> {
  const button = useRef<HTMLDivElement>(null);
  // Holds the value of the previous run. A popup that is closed from the start therefore doesn't
  // count as having just closed; only a change from true to false does.
  const wasOpen = useRef(false);
  useEffect(() => {
    const hasClosed = wasOpen.current && !isPopupOpen;
    wasOpen.current = isPopupOpen;
    // Read from the store at this moment instead of being dependencies, so a later change of the
    // mode alone can't move the focus. If `showMenu` is false, the whole menu is closing and the
    // focus mustn't return to the bar.
    const { menuNavigationMode, showMenu } = appActions.store.getState().menu;
    if (!hasClosed || !showMenu || menuNavigationMode !== MenuNavigationMode.Keyboard) return;
    // Waits one frame before moving the focus; the cleanup cancels this if the popup opens again
    // or the component goes away first.
    const frame = requestAnimationFrame(() => {
      const element = button.current;
      if (!element) return;
      // Browsers decide for themselves whether focus set by a script shows a ring, so a class asks
      // for it. The first blur removes the class along with its listener.
      element.classList.add('focus-visible');
      element.addEventListener('blur', () => element.classList.remove('focus-visible'), { once: true });
      element.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [isPopupOpen]);
  return button;
}

/**
 * Takes the focus away only from an element inside the container, so focus elsewhere on the page
 * is left alone. It then removes ring classes that are still there. With null it does nothing.
 */
function letFocusGo(container: HTMLElement | null): void {
  if (container?.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
  for (const element of container?.querySelectorAll('.focus-visible') ?? []) element.classList.remove('focus-visible');
}
