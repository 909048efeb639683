/*
 * Draws the rightmost part of the header bar: a menu for signed-in users, a sign-in link for
 * visitors, or nothing. Both forms share one styled trigger button, and the actions behind them
 * come from the caller as handlers. The open state and anchor of the menu live in useHeaderMenu,
 * whose functions are handed to the trigger and the menu alike. A helper shortens a display name
 * to the initials shown when there is no picture.
 */
import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { classes, KEYBOARD_FOCUS, MenuTriggerButton, TavloMenu, TavloMenuItem } from '#design';
import { useFormatter } from '#i18n/portal';
import { useHeaderMenu } from './use-header-menu.ts';

export interface AvatarMenuProps {
  avatarUrl?: string;
  initials?: string;
  signedIn?: boolean;
  hideAccount?: boolean;
  disableSignOut?: boolean;
  handleClickAccount?: () => void;
  handleSignOut?: () => void;
  handleSignIn?: () => void;
  /** Additional entries. */
  children?: ReactNode;
  'data-testid'?: string;
}

/**
 * The menu of the signed-in teacher, with her account and the sign-out. For visitors, a link to the sign-in, if they
 * can use it.
 */
export function AvatarMenu({ signedIn = false, ...props }: AvatarMenuProps) {
  if (signedIn) return <SignedInMenu {...props} />;
  return props.handleSignIn ? <SignInLink {...props} /> : null;
}

/**
 * Uses the menu's trigger without a menu. No open state is passed to it, so both of its requests
 * lead to the sign-in, whichever one it sends.
 */
function SignInLink({ handleSignIn }: AvatarMenuProps) {
  const { formatMessage } = useFormatter();
  return (
    <Trigger
      role="link"
      noPopup
      className={classes('TavloHeader-avatar-root', 'TavloHeader-avatar-notSignedIn')}
      label={formatMessage({ id: 'tavlo.header.eA.signIn' })}
      onOpenMenuRequest={handleSignIn}
      onCloseMenuRequest={handleSignIn}
    >
      <span className="TavloHeader-avatar-signInText">{formatMessage({ id: 'tavlo.header.avatar.signIn' })}</span>
      <i className="icon-user-alt" />
    </Trigger>
  );
}

/**
 * The account entry and the sign-out enclose the caller's additional entries. The test ids of both
 * entries are derived from that of the trigger, so changing the one changes all three.
 */
function SignedInMenu({
  avatarUrl,
  initials,
  hideAccount = false,
  disableSignOut = false,
  handleClickAccount,
  handleSignOut,
  children,
  'data-testid': testId = 'tavlo-header-avatar',
}: AvatarMenuProps) {
  const { formatMessage } = useFormatter();
  const menu = useHeaderMenu();
  const name = formatMessage({ id: 'tavlo.header.eA.account' });
  // Runs the entry's action first and then closes the menu. An entry without a handler still
  // closes it.
  const chosen = (act?: () => void) => () => {
    act?.();
    menu.close();
  };
  // The value of aria-controls has to match the id given to the menu below. The picture is hidden
  // from screen readers because the trigger's label already names the button.
  return (
    <>
      <Trigger
        className={classes('TavloHeader-avatar-root', !avatarUrl && 'TavloHeader-avatar-icon')}
        menuIsOpen={menu.open}
        label={name}
        ariaProps={{ 'aria-controls': menu.open ? 'avatar-menu' : undefined }}
        data-testid={testId}
        onOpenMenuRequest={menu.openAt}
        onCloseMenuRequest={menu.close}
      >
        {avatarUrl ? (
          <img className="TavloHeader-avatar-img" src={avatarUrl} alt="avatar" aria-hidden />
        ) : (
          <span className="TavloHeader-avatar-initials">{initials}</span>
        )}
      </Trigger>
      <TavloMenu
        open={menu.open}
        anchorEl={menu.anchorEl}
        onClose={menu.close}
        placement="bottom-end"
        verticalOffset={4}
        ariaProps={{ id: 'avatar-menu', 'aria-label': name, onKeyDownCapture: menu.onKeyDownCapture }}
      >
        {!hideAccount && (
          <TavloMenuItem
            key="account"
            label={formatMessage({ id: 'tavlo.header.avatar.account' })}
            aria-label={formatMessage({ id: 'tavlo.header.avatar.account' })}
            prefixIcon={<i className="icon-user" />}
            data-testid={`${testId}-account-menu-item`}
            onClick={chosen(handleClickAccount)}
          />
        )}
        {children}
        <TavloMenuItem
          key="sign-out"
          label={formatMessage({ id: 'tavlo.header.avatar.signOut' })}
          aria-label={formatMessage({ id: 'tavlo.header.avatar.signOut' })}
          prefixIcon={<i className="icon-sign-out" />}
          disabled={disableSignOut}
          data-testid={`${testId}-sign-out-menu-item`}
          onClick={chosen(handleSignOut)}
        />
      </TavloMenu>
    </>
  );
}

/** The initials of the first two words. */
export function initialsOf(displayName = ''): string {
  // Spreading a word splits it by code points, so a first character made of two UTF-16 units stays
  // whole. For example, "north sea school" becomes "north" and "sea", which gives "NS". An empty
  // name has one empty word and gives an empty string.
  return displayName
    .split(' ')
    .slice(0, 2)
    .map((word) => ([...word][0] ?? '').toUpperCase())
    .join('');
}

/**
 * The transparent border reserves the room that the white focus border takes, so nothing shifts on
 * focus. A picture of 28 pixels with 2 of padding and 2 of border on both sides makes 36, and the
 * radius of 18 rounds that to a circle.
 */
const Trigger = styled(MenuTriggerButton)({
  flexShrink: 0,
  display: 'flex',
  gap: 8,
  padding: 2,
  border: '2px solid transparent',
  borderRadius: 18,
  color: '#FFFFFF',
  fontFamily: 'inherit',
  fontSize: 14,
  fontWeight: 600,
  [KEYBOARD_FOCUS]: { borderColor: '#FFFFFF' },
  '&.TavloHeader-avatar-notSignedIn': { padding: '2px 8px', borderRadius: 4 },
  '& i': { fontSize: 24, lineHeight: 1 },
  '& .TavloHeader-avatar-img': { width: 28, height: 28, borderRadius: '50%', objectFit: 'cover' },
  '& .TavloHeader-avatar-initials': {
    display: 'grid',
    placeItems: 'center',
    boxSizing: 'border-box',
    width: 28,
    height: 28,
    border: '2px solid #FFFFFF',
    borderRadius: '50%',
    fontSize: 11,
  },
});
