/*
 * Lays out a portal page as a column: the app's title on top, then a row with the navigation and
 * the children. The window's width decides the form. A wide window shows the title and the side
 * navigation; a narrow one drops the title together with its slot and shows a mobile bar, which
 * gets the app's icon instead.
 */
import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { classes } from '#design';
import { useIsNarrow } from '../frame/frame-look.ts';
import { TavloMobileNavBarContainer } from '../nav/mobile-nav-bar.tsx';
import { TavloNav, type TavloNavProps } from '../nav/portal-nav.tsx';
import { TavloTitle } from './page-title.tsx';

export interface TavloTemplateProps {
  appTitle?: ReactNode;
  /** Icon class of the app, for the navigation bar in a narrow window. */
  appIcon?: string;
  navProps?: TavloNavProps;
  /** Shown at the end of the line with the app's title. */
  titleSlot?: ReactNode;
  /** Hides the children. */
  hidden?: boolean;
  children?: ReactNode;
  className?: string;
}

/** The body of a portal page, below the app's title. */
export function TavloTemplate({
  appTitle,
  appIcon,
  navProps,
  titleSlot,
  hidden = false,
  children,
  className,
}: TavloTemplateProps) {
  const isNarrow = useIsNarrow();
  return (
    <Root
      className={classes(
        'TavloTemplate-root',
        navProps && 'TavloTemplate-withNav',
        isNarrow && 'TavloTemplate-mobile',
        className,
      )}
    >
      {appTitle && !isNarrow && (
        <TavloTitle type="appTitle" text={appTitle} className="TavloTemplate-appTitle">
          {titleSlot}
        </TavloTitle>
      )}
      <div className="TavloTemplate-body">
        {navProps && !navProps.hidden && (
          <div className={classes('TavloTemplate-nav', isNarrow && 'TavloTemplate-nav-mobile')}>
            {isNarrow ? <TavloMobileNavBarContainer {...navProps} appIcon={appIcon} /> : <TavloNav {...navProps} />}
          </div>
        )}
        {!hidden && children}
      </div>
    </Root>
  );
}

const WIDE_MEDIA = '@media (min-width:820px)';
/**
 * The padding is part of this width because of `border-box`. In a body of 1200 px, the content can
 * therefore take up to 1200 - 280 = 920 px.
 */
const NAV_WIDTH = 280;

/**
 * The content rules match only a later sibling of the navigation, so an extra wrapper around the
 * content would switch them off. From 1760 px on, the last rule overrides the one before it
 * because it comes later.
 */
const Root = styled.div({
  display: 'flex',
  flexDirection: 'column',
  width: '100%',
  height: '100%',
  '& .TavloTemplate-appTitle': { paddingInlineEnd: 'calc(100% - 100vw + 24px)' },
  '& .TavloTemplate-body': { flexGrow: 1, display: 'flex' },
  [WIDE_MEDIA]: {
    '& .TavloTemplate-nav': {
      flexShrink: 0,
      boxSizing: 'border-box',
      width: NAV_WIDTH,
      marginBottom: 40,
      padding: '24px 0 0',
      paddingInlineStart: 24,
    },
    '& .TavloTemplate-nav ~ .TavloTemplate-content': { maxWidth: `calc(100% - ${NAV_WIDTH}px)` },
  },
  '@media (min-width:1760px)': {
    '& .TavloTemplate-nav ~ .TavloTemplate-content': { maxWidth: 1480, marginInlineStart: 0 },
  },
});
