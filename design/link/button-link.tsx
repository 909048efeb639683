/*
 * Renders an action that looks like a link, in one of two ways. Without an icon it hands
 * everything to `TavloLink` as a real button element. With an icon, a styled span takes the button
 * role, the events and the accessible name, and wraps an inner `TavloLink` that supplies just the
 * look of the text.
 */
import styled from '@emotion/styled';
import type { SyntheticEvent } from 'react';
import { classes } from '../base/classes.ts';
import { onEnterKeyPress } from '../base/keys.ts';
import { QUILVANE_TYPOGRAPHY_BODY_LINK } from '../tokens/type-scale.ts';
import { COLOR_MAP, LinkBaseStyle, type LinkMode, TavloLink, type TavloLinkProps, useLinkAriaLabel } from './link.tsx';

export interface TavloButtonLinkProps extends Omit<TavloLinkProps, 'href' | 'component' | 'ref'> {
  /** Class name in the icon font. */
  iconName?: string;
}

/** A button that looks like a link with an icon. It has no address. */
export function TavloButtonLink({
  iconName,
  onClick,
  children,
  mode = 'white',
  size = 'medium',
  loading = false,
  disabled = false,
  className,
  ...others
}: TavloButtonLinkProps) {
  // Computed before the early return below, because it calls a hook and hooks must run in the same
  // order on every render.
  const label = useLinkAriaLabel({ ...others, children });
  const look = { mode, size, loading, disabled };
  if (!iconName) {
    return (
      <TavloLink component="button" onClick={onClick} className={className} {...look} {...others}>
        {children}
      </TavloLink>
    );
  }
  // `aria-disabled` merely announces the state and doesn't stop clicks on a span, so the check is
  // made here.
  const act = (event: SyntheticEvent<HTMLElement>) => {
    if (!disabled && !loading) onClick?.(event);
  };
  // `target` and `rel` mean nothing on a span, so they are dropped. `label` has already taken
  // `target` into account.
  const { target, rel, ...attributes } = others;
  return (
    <StyledButtonLink
      {...attributes}
      role="button"
      mode={mode}
      className={classes(
        'TavloButtonLink',
        loading && 'TavloButtonLink-loading',
        disabled && 'TavloButtonLink-disabled',
        className,
      )}
      tabIndex={0}
      aria-label={label}
      aria-disabled={disabled || loading || undefined}
      onClick={act}
      onKeyDown={(event) => {
        // Spans don't turn Enter into a click as native buttons do.
        if (!disabled && !loading) onEnterKeyPress(event, act);
      }}
    >
      {!loading && <i className={`TavloButtonLink-icon ${iconName}`} />}
      <TavloLink {...look} {...SILENT}>
        {children}
      </TavloLink>
    </StyledButtonLink>
  );
}

/** Attributes that hide the inner link from keyboard and screen readers. The outer element is the button. */
const SILENT = { tabIndex: -1, role: 'none', 'aria-label': '', 'aria-disabled': undefined };

/**
 * `mode` serves the styles and must not end up as an attribute of the span. The hover colour is
 * set from the outer element because the inner link ignores the pointer.
 */
const StyledButtonLink = styled('span', {
  shouldForwardProp: (name) => name !== 'mode',
})<{ mode: LinkMode }>(({ mode }) => {
  const color = COLOR_MAP[mode];
  return {
    ...QUILVANE_TYPOGRAPHY_BODY_LINK,
    display: 'inline-flex',
    alignItems: 'center',
    textDecoration: 'none',
    ...LinkBaseStyle(mode, 'TavloButtonLink'),
    '& .TavloButtonLink-icon': { marginRight: 4, fontSize: 24 },
    // Clicks on the text go to the button.
    '& .TavloLink': { pointerEvents: 'none' },
    '&:hover .TavloLink:not(.TavloLink-loading)': { color: color.hover },
    '&.TavloButtonLink-disabled .TavloLink, &.TavloButtonLink-disabled:hover .TavloLink': { color: color.disabled },
  };
});
