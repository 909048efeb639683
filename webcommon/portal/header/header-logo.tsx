/*
 * Shows the logo as a div with the role of a link. Whether it can be focused, looks clickable and
 * reacts to Enter depends on one thing, the presence of a click handler.
 */
import styled from '@emotion/styled';
import type { SyntheticEvent } from 'react';
import { classes, KEYBOARD_FOCUS } from '#design';
import { useFormatter } from '#i18n/portal';
import logo from './quilvane-logo.svg';

interface Props {
  handleClickLogo?: (event: SyntheticEvent) => void;
  className?: string;
}

/** The maker's logo. A link if it has a click handler. */
export function HeaderLogo({ handleClickLogo, className }: Props) {
  const { formatMessage } = useFormatter();
  return (
    <LogoLink
      role="link"
      className={classes('TavloHeader-logo', handleClickLogo && 'clickable', className)}
      aria-labelledby="tavlo-header-logo"
      aria-disabled={handleClickLogo ? undefined : true}
      tabIndex={handleClickLogo ? 0 : undefined}
      onClick={handleClickLogo}
      onKeyUp={(event) => {
        // A div gets no click from the keyboard, so Enter is passed to the click handler here.
        // That is why the handler must accept keyboard events as well as mouse events.
        if (event.key !== 'Enter' || !handleClickLogo) return;
        event.preventDefault();
        handleClickLogo(event);
      }}
    >
      <img id="tavlo-header-logo" src={logo} alt={formatMessage({ id: 'tavlo.header.eA.qvnLogo' })} aria-hidden />
    </LogoLink>
  );
}

/**
 * The border is there from the start, though transparent, so the logo doesn't move when focus
 * colours it.
 */
const LogoLink = styled.div({
  display: 'flex',
  alignItems: 'center',
  boxSizing: 'border-box',
  height: 36,
  padding: '0 6px',
  border: '2px solid transparent',
  borderRadius: 4,
  '&.clickable': { cursor: 'pointer' },
  [KEYBOARD_FOCUS]: { outline: 'none', borderColor: '#FFFFFF' },
  '& img': { display: 'block', height: 26 },
});
