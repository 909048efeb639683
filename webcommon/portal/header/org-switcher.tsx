/*
 * Shows the current organisation in the header and offers a menu to change it or to open its
 * details. The permissions of the user decide which organisations are listed and whether there is
 * a details entry; from these two facts follows whether a menu is needed at all. Choosing an entry
 * calls the caller's handler with the organisation's id, and the new current organisation comes
 * back as a prop. Opening, closing and the anchor are left to useHeaderMenu.
 */
import styled from '@emotion/styled';
import Divider from '@mui/material/Divider';
import { classes, KEYBOARD_FOCUS, MenuTriggerButton, TavloMenu, TavloMenuItem } from '#design';
import { useFormatter } from '#i18n/portal';
import { type OrgPermission, PUBLIC_ORG_PRN } from '../apps/org-permission.ts';
import { useHeaderMenu } from './use-header-menu.ts';

export interface OrgSwitcherProps {
  orgsList?: readonly OrgPermission[];
  /** Returns the same organisations in the order of the menu. By default they have it already. */
  sortedOrgs?: () => readonly OrgPermission[];
  currentOrg?: OrgPermission;
  handleOrgDetailsClick?: () => void;
  handleOrgSelect?: (orgId: string) => void;
  notificationCount?: number;
  /** Selector of the element that becomes scrollable again when the menu closes. */
  scrollWrapperSelector?: string;
  /** Shows an icon instead of the name. */
  menuWithIcon?: boolean;
}

/** Shows the current organisation. Its menu has the others and their details. */
export function OrgSwitcher({
  orgsList = [],
  sortedOrgs = () => orgsList,
  currentOrg,
  handleOrgDetailsClick,
  handleOrgSelect,
  notificationCount = 0,
  scrollWrapperSelector,
  menuWithIcon = false,
}: OrgSwitcherProps) {
  const { formatMessage } = useFormatter();
  // Without a selector, or if nothing matches it, closing the menu leaves the page's styles
  // untouched.
  const menu = useHeaderMenu(() => {
    const scrolled = scrollWrapperSelector && document.querySelector<HTMLElement>(scrollWrapperSelector);
    if (scrolled) scrolled.style.overflow = 'auto';
  });
  // Two listed organisations make a choice. A single one still needs the menu if the current
  // organisation offers details; otherwise its name stands there as plain text.
  const listed = orgsList.filter(isListed);
  const hasChoice = listed.length > 1;
  const hasDetails = currentOrg !== undefined && offersDetails(currentOrg);
  const needsMenu = hasChoice || hasDetails;
  // An icon that opens nothing would tell the user nothing, so it is left out, whereas a name is
  // still worth showing. This return has to stay below the hooks, because React needs the same
  // hooks to run on each render.
  if (listed.length === 0 || (menuWithIcon && !needsMenu)) return null;
  // The order is asked for while the menu is open, which spares closed renders the call. The
  // result is filtered again because sortedOrgs returns the unlisted organisations too.
  const choices = menu.open && hasChoice ? sortedOrgs().filter(isListed) : [];
  const name = currentOrg?.org.name ?? '';
  const label = formatMessage({ id: 'tavlo.header.eA.orgSwitch' }, { name });
  // Performs the action before closing the menu.
  const chosen = (act: () => void) => () => {
    act();
    menu.close();
  };
  // Without a need for a menu the trigger is taken out of the tab order, is marked as having no
  // popup and ignores requests to open. The divider appears when there are entries on both sides
  // of it.
  return (
    <>
      <Trigger
        className={classes(
          'TavloHeader-OrgDropdown-root',
          'TavloHeader-OrgDropdown-OrgName',
          notificationCount !== 0 && 'TavloHeader-OrgDropdown-hasNotification',
          !menuWithIcon && hasChoice && 'TavloHeader-OrgDropdown-multiOrgWide',
          menuWithIcon && 'TavloHeader-OrgDropdown-menuWithIcon',
          !needsMenu && 'TavloHeader-OrgDropdown-noMenuNeeded',
        )}
        menuIsOpen={menu.open}
        noPopup={!needsMenu}
        label={label}
        ariaProps={{ 'aria-controls': menu.open ? 'org-menu' : undefined }}
        tabIndex={needsMenu ? 0 : -1}
        onOpenMenuRequest={(anchor) => needsMenu && menu.openAt(anchor)}
        onCloseMenuRequest={menu.close}
      >
        {menuWithIcon ? (
          <i className="icon-organization" />
        ) : (
          <span className="TavloHeader-OrgDropdown-OrgName-content">{name}</span>
        )}
        {needsMenu && <i className={menu.open ? 'icon-expand-less' : 'icon-expand-more'} />}
      </Trigger>
      <TavloMenu
        open={menu.open}
        anchorEl={menu.anchorEl}
        onClose={menu.close}
        placement="bottom-end"
        verticalOffset={6}
        ariaProps={{ id: 'org-menu', 'aria-label': label, onKeyDownCapture: menu.onKeyDownCapture }}
      >
        {choices.map(({ org }) => (
          <TavloMenuItem
            key={org.id}
            label={org.name}
            selected={org.id === currentOrg?.org.id}
            onClick={chosen(() => handleOrgSelect?.(org.id))}
          />
        ))}
        {hasDetails && hasChoice && <Divider key="divider" component="li" aria-hidden />}
        {hasDetails && (
          <TavloMenuItem
            key="details"
            label={formatMessage({ id: 'tavlo.header.org.oneOrg.dropdownItem' })}
            prefixIcon={<i className="icon-organization" />}
            onClick={chosen(() => handleOrgDetailsClick?.())}
          />
        )}
      </TavloMenu>
    </>
  );
}

/** Every user is in the public organisation, so it is listed only for its administrators. */
function isListed({ org, permissions }: OrgPermission): boolean {
  // The public organisation is decided here by permission alone, before its type is looked at.
  // Among the others, those of type Child are left out.
  if (org.prn === PUBLIC_ORG_PRN) return permissions.includes('rbac:BulkSuspendActivateUsers');
  return org.orgType !== 'Child';
}

/**
 * The public organisation never offers details, whatever permissions the user has in it.
 */
function offersDetails({ org, permissions }: OrgPermission): boolean {
  return org.prn !== PUBLIC_ORG_PRN && permissions.includes('portal:AdminToolsLogin');
}

/**
 * A name wider than 184 pixels is cut off with an ellipsis, so a long one can't push the avatar
 * out of the bar.
 */
const Trigger = styled(MenuTriggerButton)({
  display: 'flex',
  gap: 4,
  padding: '4px 6px',
  borderRadius: 4,
  border: '2px solid transparent',
  color: '#FFFFFF',
  fontFamily: 'inherit',
  fontWeight: 600,
  fontSize: 14,
  '& i': { fontSize: 24, lineHeight: 1 },
  '&.TavloHeader-OrgDropdown-hasNotification': { marginInlineStart: 24 },
  '&.TavloHeader-OrgDropdown-noMenuNeeded': { cursor: 'default' },
  '&.TavloHeader-OrgDropdown-menuWithIcon': { gap: 0 },
  [KEYBOARD_FOCUS]: { borderColor: '#FFFFFF' },
  '& .TavloHeader-OrgDropdown-OrgName-content': {
    maxWidth: 184,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
});
