import styled from '@emotion/styled';
import useMediaQuery from '@mui/material/useMediaQuery';
import type { ReactNode } from 'react';
import { classes } from '#design';
import { NARROW } from '../frame/frame-look.ts';
import { TavloTitle } from './page-title.tsx';

export interface TavloTemplateProps {
  appTitle?: ReactNode;
  /** Stands at the end of the app's title line. */
  titleSlot?: ReactNode;
  /** Keeps the children back. */
  hidden?: boolean;
  children?: ReactNode;
  className?: string;
}

/** The body of a portal page, below the name of its app. */
export function TavloTemplate({ appTitle, titleSlot, hidden = false, children, className }: TavloTemplateProps) {
  const isNarrow = useMediaQuery(NARROW, { noSsr: true });
  return (
    <Root className={classes('TavloTemplate-root', isNarrow && 'TavloTemplate-mobile', className)}>
      {appTitle && !isNarrow && (
        <TavloTitle type="appTitle" text={appTitle} className="TavloTemplate-appTitle">
          {titleSlot}
        </TavloTitle>
      )}
      <div className="TavloTemplate-body">{!hidden && children}</div>
    </Root>
  );
}

const Root = styled.div({
  display: 'flex',
  flexDirection: 'column',
  width: '100%',
  height: '100%',
  '& .TavloTemplate-appTitle': { paddingInlineEnd: 'calc(100% - 100vw + 24px)' },
  '& .TavloTemplate-body': { flexGrow: 1, display: 'flex' },
});
