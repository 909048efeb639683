import Button, { type ButtonProps } from '@mui/material/Button';
import { alpha } from '@mui/material/styles';
import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { KEYBOARD_FOCUS } from '../base/focus-ring.ts';
import { LocalTheme, type ThemeFragment } from '../base/local-theme.tsx';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import {
  QUILVANE_BLUE,
  QUILVANE_DARK_PURPLE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PURPLE_GRAPE,
  QUILVANE_PURPLE_PLUM,
  QUILVANE_TEXT,
} from '../tokens/colors.ts';

export interface TavloRefreshButtonProps extends Omit<ButtonProps, 'onClick' | 'loading'> {
  onClick?: (event: MouseEvent<HTMLElement> | KeyboardEvent<HTMLElement>) => void;
  loading?: boolean;
  /** Announced after a reload that the user requested. */
  ariaLiveLabel?: string;
}

export function TavloRefreshButton({ onClick, loading = false, ariaLiveLabel, ...others }: TavloRefreshButtonProps) {
  const [used, setUsed] = useState(false);
  const [wasLoading, setWasLoading] = useState(loading);
  const [announced, setAnnounced] = useState(false);
  if (loading !== wasLoading) {
    setWasLoading(loading);
    setAnnounced(used && !loading);
  }
  return (
    <LocalTheme theme={theme}>
      <Button
        {...others}
        disableRipple
        className="TavloRefreshButton-root"
        onClick={(event) => {
          setUsed(true);
          onClick?.(event);
        }}
      >
        <i role="none" className="icon-reload" />
      </Button>
      <VisuallyHidden className="Tavlo-sr-only" role="status" aria-live="polite" aria-relevant="all">
        {announced && ariaLiveLabel}
      </VisuallyHidden>
    </LocalTheme>
  );
}

const theme: ThemeFragment = {
  components: {
    MuiButton: {
      styleOverrides: {
        root: {
          boxSizing: 'border-box',
          flexShrink: 0,
          width: 56,
          minWidth: 56,
          height: 40,
          padding: 7,
          borderRadius: 100,
          border: `1px solid ${QUILVANE_PURPLE_PLUM}`,
          color: QUILVANE_TEXT,
          backgroundColor: QUILVANE_NEUTRAL_WHITE,
          '&:hover': { backgroundColor: alpha(QUILVANE_PURPLE_GRAPE, 0.1) },
          '&:active': { backgroundColor: alpha(QUILVANE_DARK_PURPLE, 0.2) },
          [KEYBOARD_FOCUS]: { border: `2px solid ${QUILVANE_BLUE}`, padding: 6 },
          '&.Mui-disabled': {
            color: QUILVANE_NEUTRAL_DARK_GREY,
            borderColor: QUILVANE_NEUTRAL_DARK_GREY,
            backgroundColor: QUILVANE_NEUTRAL_WHITE,
            pointerEvents: 'auto',
            cursor: 'not-allowed',
          },
        },
      },
    },
  },
};
