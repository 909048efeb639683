/*
 * Renders a text link, or a button that looks like one, and supplies the colours, shared styles
 * and naming that the button link reuses. A click runs `onClick` and leaves navigation to the
 * browser, while Enter runs `onClick` and then follows the address in code. Disabled and loading
 * links go through one flag that removes the address, the handlers' effect and the tab stop
 * together. Colours come from `COLOR_MAP` by mode and are turned into state styles by
 * `LinkBaseStyle`.
 */
import type { CSSObject } from '@emotion/react';
import styled from '@emotion/styled';
import type { ComponentPropsWithRef, ElementType, KeyboardEvent, ReactNode, SyntheticEvent } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { KEYBOARD_FOCUS } from '../base/focus-ring.ts';
import { onEnterKeyPress } from '../base/keys.ts';
import { plainText } from '../base/plain-text.ts';
import { TavloLoading } from '../loading/loading.tsx';
import * as colors from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_BODY_LINK, QUILVANE_TYPOGRAPHY_SMALL_TEXT_LINK } from '../tokens/type-scale.ts';

/**
 * Chooses the row of `COLOR_MAP`. "dark" is the one mode that doesn't build on `ON_LIGHT`.
 */
export type LinkMode = 'white' | 'light' | 'dark' | 'error';

export interface TavloLinkProps extends Omit<ComponentPropsWithRef<'a'>, 'onClick'> {
  mode?: LinkMode;
  size?: 'medium' | 'small';
  loading?: boolean;
  disabled?: boolean;
  /**
   * Receives a mouse event on a click but a keyboard event on Enter, hence the general event type.
   */
  onClick?: (event: SyntheticEvent<HTMLElement>) => void;
  /** "button" renders a button that looks like a link. */
  component?: ElementType;
}

/** A text link. Screen readers announce if it opens a new page. */
export function TavloLink({
  children,
  href,
  target,
  rel = target === '_blank' ? 'noreferrer' : undefined,
  mode = 'white',
  size = 'medium',
  loading = false,
  disabled = false,
  onClick,
  tabIndex = 0,
  component = 'a',
  className,
  onKeyUp: _handledHere,
  ...others
}: TavloLinkProps) {
  // An `a` element can't be disabled natively, so the address, handlers, role and tab order below
  // all depend on this flag.
  const active = !disabled && !loading;
  const label = useLinkAriaLabel({ ...others, target, children });
  // The label is taken out because `attributes` is spread last and would overwrite the computed
  // name. Other attributes may override on purpose, as the button link does with `role` and
  // `tabIndex`.
  const { 'aria-label': _inLabel, ...attributes } = others;
  const followOnEnter = (event: KeyboardEvent<HTMLElement>) => {
    if (!active) return;
    onEnterKeyPress(event, () => {
      // `onClick` runs before navigation, since loading another address may end the page.
      onClick?.(event);
      if (href) follow(href, target, rel);
    });
  };
  // `as` swaps the rendered element while keeping the styles.
  return (
    <StyledLink
      as={component}
      mode={mode}
      className={classes(
        'TavloLink',
        `TavloLink-${size}`,
        loading && 'TavloLink-loading',
        disabled && 'TavloLink-disabled',
        component === 'button' && 'TavloLink-button',
        className,
      )}
      // Otherwise it would submit a surrounding form.
      type={component === 'button' ? 'button' : undefined}
      href={active ? href : undefined}
      // Without an address, an `a` element isn't recognised as a link.
      role={component === 'a' && !(active && href) ? 'link' : undefined}
      aria-disabled={!active || undefined}
      target={target}
      rel={rel}
      tabIndex={active ? tabIndex : -1}
      onClick={active ? onClick : undefined}
      onKeyDown={followOnEnter}
      onKeyUp={(event) => event.preventDefault()}
      aria-label={active ? label : undefined}
      {...attributes}
    >
      {loading && <TavloLoading size="small" className="TavloLink-loading-icon" />}
      {children}
    </StyledLink>
  );
}

/** The accessible name of a link. Mentions if it opens a new page. */
export function useLinkAriaLabel(props: {
  'aria-label'?: string;
  target?: string;
  children?: ReactNode;
}): string | undefined {
  const { formatMessage } = useFormatter();
  // The text of the children serves as the name only if `aria-label` is missing. An empty one is
  // kept here and then leads to no attribute at all, so the visible text is announced.
  const label = props['aria-label'] ?? plainText(props.children);
  if (!label) return undefined;
  if (props.target !== '_blank') return label;
  // The wording goes through the formatter so that translations can place the link text freely:
  // "Help" becomes "Help (opens in new page)".
  return formatMessage(
    { id: 'tavlo.accessibility.opensNewPage.label', defaultMessage: '{link} (opens in new page)' },
    { link: label },
  );
}

/**
 * Does for Enter what the browser does for a click on the address.
 */
function follow(href: string, target: string | undefined, rel: string | undefined): void {
  // The third argument of `window.open` is a list of window features, and "noreferrer" is a valid
  // one, so the default `rel` also works here.
  if (target === '_blank') window.open(href, '_blank', rel);
  else window.location.assign(href);
}

interface LinkColors {
  normal: string;
  hover: string;
  visited: string;
  disabled: string;
  focus: string;
  loading: string;
}

/**
 * Shared by the white, light and error modes, which spread it first and then set what differs. A
 * change here reaches all three.
 */
const ON_LIGHT = {
  hover: colors.QUILVANE_DARK_PURPLE,
  visited: colors.QUILVANE_PURPLE_GRAPE,
  disabled: colors.QUILVANE_NEUTRAL_DARK_GREY,
  focus: colors.QUILVANE_BLUE,
  loading: colors.QUILVANE_TEXT,
};

/**
 * Entries after the spread win: "error" replaces the hover and visited colours but keeps the
 * shared disabled, focus and loading ones.
 */
export const COLOR_MAP: Record<LinkMode, LinkColors> = {
  white: { ...ON_LIGHT, normal: colors.QUILVANE_BLUE },
  light: { ...ON_LIGHT, normal: colors.QUILVANE_TEXT },
  dark: {
    normal: colors.QUILVANE_NEUTRAL_WHITE,
    hover: colors.QUILVANE_NEUTRAL_GREY_PLUM,
    visited: colors.QUILVANE_LIGHT_PURPLE,
    disabled: colors.QUILVANE_DARK_PURPLE,
    focus: colors.QUILVANE_NEUTRAL_WHITE,
    loading: colors.QUILVANE_NEUTRAL_WHITE,
  },
  error: {
    ...ON_LIGHT,
    normal: colors.QUILVANE_ERROR_OR_DESTRUCT,
    hover: colors.QUILVANE_DESTRUCT_STATE_2,
    visited: colors.QUILVANE_DESTRUCT_STATE_1,
  },
};

/** The styles that a link and a button link share. `part` is the prefix of their classes. */
export function LinkBaseStyle(mode: LinkMode, part: 'TavloLink' | 'TavloButtonLink'): CSSObject {
  // On keyboard focus, the margin of -3px and the padding of 3px cancel out, so the outline gets
  // room without moving the text.
  const color = COLOR_MAP[mode];
  // Loading and disabled links need one colour in all states. Setting it on the plain selector
  // alone would let the visited and hover colours win.
  const everyState = (style: CSSObject) => ({ '&, &:hover, &:visited, &:visited:hover': style });
  return {
    width: 'fit-content',
    color: color.normal,
    outline: 0,
    '&:visited': { color: color.visited },
    '&:hover, &:visited:hover': { color: color.hover },
    [KEYBOARD_FOCUS]: {
      margin: '0 -3px',
      padding: '0 3px',
      outline: `2px solid ${color.focus}`,
      outlineOffset: -3,
    },
    [`&.${part}-loading`]: {
      ...everyState({ color: color.loading }),
      display: 'inline-flex',
      lineHeight: '24px',
      textDecoration: 'none',
      cursor: 'default',
      outline: 0,
    },
    '& .TavloLink-loading-icon': { marginRight: 8, color: color.loading },
    [`&.${part}-disabled`]: {
      ...everyState({ color: color.disabled }),
      cursor: 'not-allowed',
      outline: 0,
      '& .TavloLink-loading-icon': { color: color.disabled },
    },
  };
}

/**
 * The small size sets `color` to undefined to drop the colour of its type style. Its selector is
 * more specific than the base colour, so it would otherwise override the mode.
 */
export const StyledLink = styled('a', {
  // Emotion uses `as` to choose the element only if it isn't forwarded. Without this exclusion,
  // `component` would have no effect and an `a` would be rendered with a stray attribute.
  shouldForwardProp: (name) => name !== 'mode' && name !== 'as',
})<{ mode: LinkMode; type?: string }>(({ mode }) => ({
  ...QUILVANE_TYPOGRAPHY_BODY_LINK,
  display: 'inline-block',
  '&.TavloLink-small': { ...QUILVANE_TYPOGRAPHY_SMALL_TEXT_LINK, color: undefined },
  '&.TavloLink-button': {
    margin: 0,
    padding: 0,
    border: 0,
    borderRadius: 0,
    background: 'transparent',
    appearance: 'none',
    cursor: 'pointer',
    WebkitTapHighlightColor: 'transparent',
    '&::-moz-focus-inner': { border: 0 },
  },
  ...LinkBaseStyle(mode, 'TavloLink'),
}));
