/*
 * Draws a drawer at the side, below the header, with an entry for each app and an optional second
 * list under a divider. The parent owns the open state: choosing an entry or dismissing the drawer
 * just calls setOpen, and the open prop decides what is shown. The body is either a skeleton, an
 * error, a notice that there are no apps, or the lists. Whether the lists overflow is kept in
 * useOverflow, whose results set the width of the paper and a class that the styles rely on.
 */
import styled from '@emotion/styled';
import Divider from '@mui/material/Divider';
import Drawer from '@mui/material/Drawer';
import { useLayoutEffect, useRef, useState } from 'react';
import { classes, TavloMessage } from '#design';
import { useFormatter } from '#i18n/portal';
import { BRAND_GRADIENT, HEADER_HEIGHT, NARROW_HEADER_HEIGHT, NARROW_MEDIA } from '../frame/frame-look.ts';
import { AppSwitcherEntry, type AppSwitcherItem } from './app-switcher-entry.tsx';
import { AppSwitcherSkeleton } from './skeleton.tsx';

/**
 * The index runs on through both lists: with 5 items, the second extra item is reported with index
 * 6.
 */
type Activated = (item: AppSwitcherItem, newTab: boolean, index: number) => void;

export interface TavloAppSwitcherProps {
  loading?: boolean;
  open?: boolean;
  setOpen: (open: boolean) => void;
  title?: string;
  className?: string;
  items?: readonly AppSwitcherItem[];
  onClick: Activated;
  /** Id or name of the current page's app. */
  current?: string;
  extraItems?: readonly AppSwitcherItem[];
  extraTitle?: string;
  error?: boolean;
  /**
   * Falls back to onClick, so one handler can serve both lists.
   */
  onExtraItemClick?: Activated;
  /**
   * In pixels, without the 12 that are added while the lists overflow: the default of 308 then
   * becomes 320.
   */
  drawerWidth?: number;
  disablePortal?: boolean;
}

/** A drawer below the header with the apps that the teacher can open. */
export function TavloAppSwitcher({
  loading = false,
  open = false,
  setOpen,
  title,
  className,
  items = [],
  onClick,
  current,
  extraItems,
  extraTitle,
  error = false,
  onExtraItemClick = onClick,
  drawerWidth = 308,
  disablePortal,
}: TavloAppSwitcherProps) {
  const { formatMessage } = useFormatter();
  const name = title ?? formatMessage({ id: 'tavlo.appSwitcher.title' });
  const { lists, hasOverflown, isOverflowing } = useOverflow();
  // The id, or the name if there is no id, is both the React key and the value compared with
  // current, so it has to be unique within a list.
  const entry = (item: AppSwitcherItem, index: number, activated: Activated) => (
    <AppSwitcherEntry
      key={item.id ?? item.name}
      item={item}
      isCurrent={current !== undefined && (item.id ?? item.name) === current}
      onActivate={(newTab) => {
        // The handler runs before the drawer is asked to close, so it still sees the drawer open.
        activated(item, newTab, index);
        setOpen(false);
      }}
    />
  );
  // The order of the checks matters: a list that is still loading is usually empty too, and must
  // not be reported as an error or as having no apps.
  const body = () => {
    if (loading) return <AppSwitcherSkeleton />;
    if (error) {
      return (
        <div className="TavloAppSwitcher-error">
          <TavloMessage type="error">{formatMessage({ id: 'tavlo.appSwitcher.error' })}</TavloMessage>
        </div>
      );
    }
    if (items.length === 0) {
      return (
        <div className="TavloAppSwitcher-empty">
          <TavloMessage
            type="destructiveSuccess"
            iconName="icon-notification"
            closeIconAriaLabel={formatMessage({ id: 'tavlo.statusIcon.warn' })}
          >
            {formatMessage({ id: 'tavlo.appSwitcher.empty' })}
          </TavloMessage>
        </div>
      );
    }
    // The ref is attached in this branch alone, so there is no box to measure while the skeleton
    // or a message is shown.
    return (
      <div className="TavloAppSwitcher-lists" ref={lists}>
        <Entries id="app-menu" role="menu" aria-label={name}>
          {items.map((item, index) => entry(item, index, onClick))}
        </Entries>
        {extraItems && (
          <>
            <Divider />
            <h3 className="TavloAppSwitcher-extraTitle">
              {extraTitle ?? formatMessage({ id: 'tavlo.appSwitcher.extraTitle' })}
            </h3>
            <Entries className="TavloAppSwitcher-extraList" role="menu" aria-label={extraTitle}>
              {extraItems.map((item, index) => entry(item, items.length + index, onExtraItemClick))}
            </Entries>
          </>
        )}
      </div>
    );
  };
  // The backdrop is invisible but still present, so a click beside the drawer reaches onClose, as
  // the Escape key does. With keepMounted the content stays in the DOM while the drawer is closed.
  return (
    <StyledDrawer
      open={open}
      onClose={() => setOpen(false)}
      // Mirrored in right-to-left languages, like the button that opens it.
      anchor="left"
      disablePortal={disablePortal}
      keepMounted
      // The header bar can still get the focus while the drawer is open.
      disableEnforceFocus
      className={classes(
        'TavloAppSwitcher-root',
        error && 'TavloAppSwitcher-error',
        hasOverflown && 'TavloAppSwitcher-withScroll',
        className,
      )}
      slotProps={{
        backdrop: { invisible: true },
        paper: { 'aria-label': name, style: { width: drawerWidth + (isOverflowing ? 12 : 0) } },
      }}
    >
      <h2 className="TavloAppSwitcher-title">{name}</h2>
      {body()}
    </StyledDrawer>
  );
}

/** Whether the lists need a scroll bar. The drawer becomes wider for it. */
function useOverflow() {
  const lists = useRef<HTMLDivElement>(null);
  // Follows the latest measurement, so the extra width goes away again when the lists fit.
  const [isOverflowing, setOverflowing] = useState(false);
  // Is set once and not reset, so the spacing for the scroll bar stays even if the window later
  // grows enough.
  const [hasOverflown, setOverflown] = useState(false);
  useLayoutEffect(() => {
    const measure = () => {
      const box = lists.current;
      // Content higher than its box has to scroll: 700 pixels of entries in a box of 600 overflow,
      // 600 in 600 don't. A missing box counts as not overflowing.
      const overflows = box !== null && box.scrollHeight > box.clientHeight;
      setOverflowing(overflows);
      if (overflows) setOverflown(true);
    };
    measure();
    window.addEventListener('resize', measure);
    // Needs the same function that was added; otherwise the window would go on calling it after
    // the drawer is unmounted.
    return () => window.removeEventListener('resize', measure);
  }, []);
  return { lists, isOverflowing, hasOverflown };
}

const Entries = styled.ul({
  display: 'flex',
  flexDirection: 'column',
  gap: 16,
  margin: 0,
  padding: 0,
  listStyle: 'none',
});

/**
 * The top offset and the height belong together: the paper starts 56 pixels down and is 56 pixels
 * shorter, so it ends at the bottom of the window. The narrow layout does the same with 48. The
 * padding for errors applies to descendants, so the root, which can have the same class, doesn't
 * get it.
 */
const StyledDrawer = styled(Drawer)({
  '& .MuiDrawer-paper': {
    top: HEADER_HEIGHT,
    height: `calc(100% - ${HEADER_HEIGHT}px)`,
    [NARROW_MEDIA]: { top: NARROW_HEADER_HEIGHT, height: `calc(100% - ${NARROW_HEADER_HEIGHT}px)` },
  },
  '& .TavloAppSwitcher-title': {
    flexShrink: 0,
    display: 'flex',
    alignItems: 'center',
    height: 40,
    margin: 0,
    padding: '0 24px',
    background: BRAND_GRADIENT,
    color: '#FFFFFF',
    fontSize: 16,
    fontWeight: 400,
    userSelect: 'none',
  },
  '& .TavloAppSwitcher-lists': { overflow: 'auto', padding: '16px 12px' },
  '& .MuiDivider-root': { margin: '16px 0' },
  '& .TavloAppSwitcher-extraTitle': {
    margin: '0 0 12px',
    padding: '0 12px',
    color: '#282036',
    fontSize: 10,
    fontWeight: 400,
    letterSpacing: '0.15em',
    textTransform: 'uppercase',
  },
  '& .TavloAppSwitcher-error, & .TavloAppSwitcher-empty': { padding: 24 },
  '&.TavloAppSwitcher-withScroll .TavloAppSwitcher-lists': { paddingInlineEnd: 6, marginInlineEnd: 8 },
});
