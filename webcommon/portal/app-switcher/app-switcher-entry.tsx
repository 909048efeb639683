import styled from '@emotion/styled';
import type { KeyboardEvent, ReactElement, SyntheticEvent } from 'react';
import { classes, TavloInteractiveIcon } from '#design';
import { useFormatter } from '#i18n/portal';
import { LaunchStyle } from '../apps/app-switcher-app.ts';

export interface AppSwitcherItem {
  readonly id?: string;
  readonly name: string;
  readonly icon?: ReactElement;
  /** The address that the entry opens. */
  readonly route: string;
  readonly launchStyle?: LaunchStyle;
  readonly disabled?: boolean;
}

interface Props {
  item: AppSwitcherItem;
  isCurrent: boolean;
  onActivate: (newTab: boolean) => void;
}

export function AppSwitcherEntry({ item, isCurrent, onActivate }: Props) {
  const { formatMessage } = useFormatter();
  const { id, name, icon, launchStyle, disabled = false } = item;
  const elementId = `TavloAppSwitcher-item-${id ?? name}`;
  const opensTab = launchStyle === LaunchStyle.NEW_TAB_ONLY;
  const openTo = formatMessage({ id: 'tavlo.appSwitch.eA.openTo' }, { app: name });
  const activate = (event: SyntheticEvent) => !disabled && onActivate(opensTab || asksForTab(event.target));
  const release = (event: KeyboardEvent<HTMLLIElement>) => {
    if (event.key !== 'Tab') event.preventDefault();
    if (event.key === 'Enter') activate(event);
    else moveFocus(event);
  };
  return (
    <Entry
      id={elementId}
      role="menuitem"
      tabIndex={disabled ? -1 : 0}
      className={classes(
        'TavloAppSwitcher-item',
        opensTab && 'TavloAppSwitcher-item-non-selectable',
        isCurrent && 'current',
        disabled && 'disabled',
      )}
      aria-current={isCurrent ? 'page' : 'false'}
      aria-disabled={disabled || undefined}
      aria-label={opensTab ? openTo : name}
      onClick={disabled ? undefined : activate}
      onKeyUp={release}
    >
      {opensTab ? (
        <>
          <span className="TavloAppSwitcher-item-icon TavloAppSwitcher-item-icon-leading">{icon}</span>
          <span className="TavloAppSwitcher-item-name-inline">{name}</span>
          <span className="TavloAppSwitcher-item-icon-inline TavloAppSwitcher-item-openIn">
            <i className="icon-open-in" />
          </span>
        </>
      ) : (
        <span className="TavloAppSwitcher-item-iconName-group">
          <span className="TavloAppSwitcher-item-icon">{icon}</span>
          <span className="TavloAppSwitcher-item-name">{name}</span>
        </span>
      )}
      {launchStyle === LaunchStyle.SAME_TAB_WITH_NEW_TAB_OPTIONAL && !isCurrent && (
        <TavloInteractiveIcon
          id={`${elementId}-externalLink`}
          className="TavloAppSwitcher-item-icon-externalLink TavloAppSwitcher-item-openIn"
          iconName="icon-open-in"
          iconSize="small"
          role="link"
          label={openTo}
          disabled={disabled}
        />
      )}
    </Entry>
  );
}

/** Whether a click was on the icon at the end of an entry, or on the button around it, which opens a new tab. */
function asksForTab(target: EventTarget): boolean {
  return target instanceof Element && target.matches('.TavloAppSwitcher-item-openIn, .icon-open-in');
}

function moveFocus({ key, currentTarget: entry }: KeyboardEvent<HTMLLIElement>): void {
  const entries = [...(entry.parentElement?.querySelectorAll<HTMLElement>(':scope > .TavloAppSwitcher-item') ?? [])];
  const at = entries.indexOf(entry);
  const next: Record<string, HTMLElement | null | undefined> = {
    ArrowRight: entry.lastElementChild as HTMLElement | null,
    ArrowLeft: entry,
    ArrowDown: entries[(at + 1) % entries.length],
    ArrowUp: entries.at(at - 1),
  };
  next[key]?.focus();
}

const Entry = styled.li({
  display: 'flex',
  alignItems: 'center',
  boxSizing: 'border-box',
  minHeight: 44,
  padding: '0 12px',
  border: '1px solid transparent',
  borderRadius: 4,
  color: '#282036',
  fontSize: 14,
  cursor: 'pointer',
  '& i': { fontSize: 24, lineHeight: 1 },
  '& .TavloAppSwitcher-item-icon': { display: 'grid', placeItems: 'center', flexShrink: 0, width: 24, height: 24 },
  '& .TavloAppSwitcher-item-iconName-group': { flexGrow: 1, display: 'flex', alignItems: 'center', gap: 12 },
  '& .TavloAppSwitcher-item-name-inline': { flexGrow: 1, marginInlineStart: 12 },
  // As large as the button in other entries, so that the icons line up.
  '& .TavloAppSwitcher-item-icon-inline': { display: 'grid', placeItems: 'center', width: 34, height: 34 },
  '& .TavloAppSwitcher-item-icon-inline i': { fontSize: 16 },
  '@media (hover: hover)': {
    '&:not(.disabled, .current):hover': { background: 'rgba(125, 63, 152, 0.1)', borderColor: '#5D3C7A' },
  },
  '&:focus-visible': { outline: '2px solid #1573D4', outlineOffset: -2 },
  '&.current': { background: '#7D3F98', color: '#FFFFFF', fontWeight: 600 },
  '&.disabled': { background: '#FFFFFF', color: '#CCCCCC', cursor: 'default' },
});
