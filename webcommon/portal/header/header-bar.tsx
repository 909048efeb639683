/*
 * Lays out the fixed bar at the top of the page from the logo, the app switcher button, the
 * notification bell, the organisation switcher and the avatar menu. It holds no session state:
 * data and handlers come in as props and are passed down to the parts. The width band from useBand
 * decides which parts are drawn, while media queries set the heights. The skip link comes before
 * the bar, so that it is reached first by keyboard. In modal form the bar shrinks to the logo.
 */
import styled from '@emotion/styled';
import { type CSSProperties, type KeyboardEvent, type SyntheticEvent, useRef } from 'react';
import { classes } from '#design';
import { useFormatter } from '#i18n/portal';
import { Breakpoint, HEADER_HEIGHT, NARROW_HEADER_HEIGHT, NARROW_MEDIA, useBand } from '../frame/frame-look.ts';
import type { UserProfile } from '../session/user-profile.ts';
import { AvatarMenu, type AvatarMenuProps, initialsOf } from './avatar-menu.tsx';
import { HeaderLogo } from './header-logo.tsx';
import { NotificationBell } from './notification-bell.tsx';
import { OrgSwitcher, type OrgSwitcherProps } from './org-switcher.tsx';
import { SkipLink } from './skip-link.tsx';

/**
 * The icon form of the organisation switcher is not a prop here, because the bar chooses it from
 * the width band.
 */
export interface TavloHeaderProps
  extends Omit<OrgSwitcherProps, 'menuWithIcon'>,
    Pick<AvatarMenuProps, 'signedIn' | 'disableSignOut' | 'handleClickAccount' | 'handleSignOut' | 'handleSignIn'> {
  role?: string;
  className?: string;
  style?: CSSProperties;
  /** Shows only the logo. */
  isModalHeader?: boolean;
  toggleAppSwitcher?: () => void;
  appSwitcherOpen?: boolean;
  hideAppSwitchIcon?: boolean;
  handleClickLogo?: (event: SyntheticEvent) => void;
  onNotificationClick?: () => void;
  /** Replaces the action of the skip link. */
  onSkip?: () => void;
  profile?: Partial<UserProfile>;
}

/** The bar at the top of the maker's web pages. */
export function TavloHeader({
  role = 'banner',
  className,
  style,
  isModalHeader = false,
  toggleAppSwitcher,
  appSwitcherOpen = false,
  hideAppSwitchIcon = false,
  handleClickLogo,
  notificationCount,
  onNotificationClick,
  onSkip,
  profile = {},
  signedIn = false,
  disableSignOut,
  handleClickAccount,
  handleSignOut,
  handleSignIn,
  ...organisations
}: TavloHeaderProps) {
  // On a phone the app button, the bell, the organisation switcher and the account entry are left
  // out. A tablet gets the app button and the switcher as an icon. The desktop layout adds the
  // bell and shows the organisation's name. The bell's count also goes to the switcher,
  // separately, since it is taken out of the remaining props above.
  const band = useBand();
  return (
    <>
      <SkipLink onSkip={onSkip} />
      <Bar
        role={role}
        style={style}
        className={classes(
          'TavloHeader-root',
          isModalHeader && 'TavloHeader-portal',
          !signedIn && 'TavloHeader-signedOut',
          band !== Breakpoint.DESKTOP && `TavloHeader-${band}`,
          className,
        )}
      >
        {isModalHeader ? (
          <HeaderLogo handleClickLogo={handleClickLogo} />
        ) : (
          <>
            {band !== Breakpoint.PHONE && !hideAppSwitchIcon && (
              <AppSwitcherButton isOpen={appSwitcherOpen} toggle={toggleAppSwitcher} />
            )}
            <div className="TavloHeader-mainContent">
              <HeaderLogo handleClickLogo={handleClickLogo} />
              <div className="TavloHeader-rightContent">
                {band === Breakpoint.DESKTOP && (
                  <NotificationBell count={notificationCount} onClick={onNotificationClick} />
                )}
                {band !== Breakpoint.PHONE && signedIn && organisations.orgsList && (
                  <OrgSwitcher
                    {...organisations}
                    notificationCount={notificationCount}
                    menuWithIcon={band === Breakpoint.TABLET}
                  />
                )}
                <AvatarMenu
                  avatarUrl={profile.avatar?.preSignedUrl}
                  initials={initialsOf(profile.displayName)}
                  signedIn={signedIn}
                  hideAccount={band === Breakpoint.PHONE}
                  disableSignOut={disableSignOut}
                  handleClickAccount={handleClickAccount}
                  handleSignOut={handleSignOut}
                  handleSignIn={handleSignIn}
                />
              </div>
            </div>
          </>
        )}
      </Bar>
    </>
  );
}

/**
 * A div with the role of a button, so the keyboard handling that a real button brings along is
 * written out here. Enter acts on release, and the open state belongs to the caller.
 */
function AppSwitcherButton({ isOpen, toggle }: { isOpen: boolean; toggle?: () => void }) {
  const { formatMessage } = useFormatter();
  // The focus may come here while Enter is down, when it has closed the drawer.
  const isPressed = useRef(false);
  // Counts the release of Enter only if the key also went down here. If Enter closes the drawer
  // and the focus then lands on this button, the release arrives without a press, and without the
  // flag it would open the drawer again.
  const released = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !isPressed.current) return;
    isPressed.current = false;
    event.preventDefault();
    // Looked up before the toggle, so it finds an item that is already in the document; if there
    // is none, the focus stays where it is. The delay of 20 milliseconds lets the toggle take
    // effect before the focus moves.
    const first = document.querySelector<HTMLElement>('.TavloAppSwitcher-item');
    toggle?.();
    setTimeout(() => first?.focus(), 20);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button element would also trigger its own click when Enter is pressed
    <div
      role="button"
      tabIndex={0}
      className={classes('TavloHeader-app', isOpen && 'TavloHeader-app-appSwitcherOpen')}
      aria-label={formatMessage({ id: 'tavlo.header.eA.appSwitch' })}
      aria-haspopup
      aria-expanded={isOpen}
      aria-controls={isOpen ? 'app-menu' : undefined}
      onClick={toggle}
      onKeyDown={({ key }) => {
        // Another key pressed while Enter is held resets the flag, so the later release of Enter
        // does nothing.
        isPressed.current = key === 'Enter';
      }}
      onKeyUp={released}
      onBlur={() => {
        // Once the focus has left, the release of the key goes elsewhere. Clearing the flag keeps
        // an old press from being paired with a later release.
        isPressed.current = false;
      }}
    >
      <i className="icon-apps" />
      <i className="icon-apps-fill" />
    </div>
  );
}

/**
 * The bar's height and the width of the app button use the same two constants, so the button stays
 * square in both layouts. Its outlined and filled icons lie in the same grid cell and are swapped
 * by visibility, which keeps the size unchanged on hover, focus and opening.
 */
const Bar = styled.div({
  position: 'fixed',
  insetBlockStart: 0,
  zIndex: 1300,
  display: 'flex',
  boxSizing: 'border-box',
  width: '100%',
  height: HEADER_HEIGHT,
  overflow: 'hidden',
  background: '#350B59',
  color: '#FFFFFF',
  [NARROW_MEDIA]: { height: NARROW_HEADER_HEIGHT },
  '&.TavloHeader-portal': {
    position: 'static',
    alignItems: 'center',
    justifyContent: 'center',
    width: 'auto',
    margin: '-96px -65px 40px',
  },
  '& .TavloHeader-mainContent': {
    flexGrow: 1,
    display: 'flex',
    alignItems: 'center',
    gap: 16,
    minWidth: 0,
    padding: '0 16px',
  },
  '& .TavloHeader-rightContent': {
    flexGrow: 1,
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 12,
    minWidth: 0,
  },
  '& .TavloHeader-app': {
    flexShrink: 0,
    display: 'grid',
    placeItems: 'center',
    width: HEADER_HEIGHT,
    background: 'rgba(255, 255, 255, 0.2)',
    fontSize: 24,
    lineHeight: 1,
    cursor: 'pointer',
    outline: 'none',
    [NARROW_MEDIA]: { width: NARROW_HEADER_HEIGHT },
    '& i': { gridArea: '1 / 1', border: '2px solid transparent', borderRadius: 4 },
    '& .icon-apps-fill': { visibility: 'hidden' },
    '&:hover, &:focus-visible, &.TavloHeader-app-appSwitcherOpen': {
      '& .icon-apps': { visibility: 'hidden' },
      '& .icon-apps-fill': { visibility: 'visible' },
    },
    '&:focus-visible .icon-apps-fill': { borderColor: '#FFFFFF' },
  },
});
