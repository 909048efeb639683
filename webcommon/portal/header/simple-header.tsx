import styled from '@emotion/styled';
import type { CSSProperties, SyntheticEvent } from 'react';
import { classes } from '#design';
import decoration from './header-decoration.svg';
import { HeaderLogo } from './header-logo.tsx';

interface Props {
  className?: string;
  style?: CSSProperties;
  handleClickLogo?: (event: SyntheticEvent) => void;
}

/** The header of a simple page, with only the maker's logo. */
export function TavloSimpleHeader({ className, style, handleClickLogo }: Props) {
  return (
    <Bar className={classes('TavloSimpleHeader-root', className)} style={style} role="banner">
      <HeaderLogo handleClickLogo={handleClickLogo} />
      <img className="TavloSimpleHeader-decoration" src={decoration} alt="" />
    </Bar>
  );
}

const Bar = styled.div({
  position: 'fixed',
  insetBlockStart: 0,
  zIndex: 1300,
  display: 'flex',
  alignItems: 'center',
  boxSizing: 'border-box',
  width: '100%',
  height: 64,
  paddingInlineStart: 22,
  overflow: 'hidden',
  background: '#350B59',
  '& .TavloHeader-logo': { zIndex: 1, width: 167, height: 44, padding: 0 },
  '& .TavloHeader-logo img': { width: '100%', height: 36 },
  '& .TavloSimpleHeader-decoration': { position: 'absolute', insetBlockStart: 0, insetInlineEnd: 0, height: 64 },
});
