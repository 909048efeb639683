import type { CSSObject } from '@emotion/react';
import styled from '@emotion/styled';
import { type HTMLAttributes, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { classes } from '../base/classes.ts';
import { isTouchDevice, isWindowsDevice } from '../base/devices.ts';
import { TavloStatusIcon, type TavloStatusIconProps } from '../message/status-icon.tsx';
import { QUILVANE_BLUE, QUILVANE_NEUTRAL_DARK_GREY } from '../tokens/colors.ts';
import { TavloTypography, type TavloTypographyProps } from '../typography/typography.tsx';
import { TavloTooltip, type TavloTooltipProps } from './tooltip.tsx';

export interface TavloTextTooltipProps extends HTMLAttributes<HTMLDivElement> {
  typographyProps?: TavloTypographyProps;
  /** Tooltip of the info icon. Without it, the icon is hidden. */
  tooltipProps?: Omit<TavloTooltipProps, 'children'>;
  iconProps?: Partial<TavloStatusIconProps>;
  /** Distance between text and icon in pixels. */
  textToIconSpacing?: number;
  disabled?: boolean;
}

/** A text with an info icon and its tooltip. If the text wraps, the icon follows the last word. */
export function TavloTextTooltip({
  children,
  typographyProps = { variant: 'body', noWrap: false },
  tooltipProps,
  iconProps,
  textToIconSpacing,
  disabled = false,
  className,
  tabIndex: _ignored,
  ...others
}: TavloTextTooltipProps) {
  const text = useRef<HTMLElement>(null);
  const noWrap = Boolean(typographyProps.noWrap);
  const multiline = useMultiline(text, noWrap, children);
  const icon = tooltipProps && <InfoIcon {...{ tooltipProps, iconProps, textToIconSpacing, disabled }} />;
  return (
    <Row
      {...others}
      className={classes(
        'TavloTextTooltip-root TavloTextTooltip-align-center',
        isTouchDevice() && 'TavloTextTooltip-touchDevice',
        noWrap && 'TavloTextTooltip-noWrap',
        multiline && 'TavloTextTooltip-multipleLine',
        disabled && 'disabled',
        className,
      )}
    >
      <TavloTypography ref={text} {...typographyProps}>
        {children}
        {multiline && icon}
      </TavloTypography>
      {!multiline && icon}
    </Row>
  );
}

function InfoIcon({
  tooltipProps,
  iconProps,
  textToIconSpacing,
  disabled,
}: Pick<TavloTextTooltipProps, 'tooltipProps' | 'iconProps' | 'textToIconSpacing' | 'disabled'>) {
  const holder = (
    <span
      className={classes('TavloTitle-tooltip-iconContainer', disabled && 'TavloTitle-tooltip-iconContainer-disabled')}
      style={textToIconSpacing === undefined ? undefined : { marginInlineStart: textToIconSpacing }}
      role={isWindowsDevice() ? undefined : 'img'}
    >
      <TavloStatusIcon type="info" variant="filled" size="small" {...iconProps} />
    </span>
  );
  return disabled ? holder : <TavloTooltip {...tooltipProps}>{holder}</TavloTooltip>;
}

/** Whether the text has more than one line. Measured again when the text or the width of the window changes. */
function useMultiline(text: { current: HTMLElement | null }, noWrap: boolean, content: ReactNode): boolean {
  const [multiline, setMultiline] = useState(false);
  const [windowWidth, setWindowWidth] = useState(window.innerWidth);
  useEffect(() => {
    const resized = () => setWindowWidth(window.innerWidth);
    window.addEventListener('resize', resized);
    return () => window.removeEventListener('resize', resized);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the number of lines depends on these
  useLayoutEffect(() => {
    if (!text.current) return;
    const { height, lineHeight } = getComputedStyle(text.current);
    setMultiline(!noWrap && Number.parseInt(height, 10) > Number.parseInt(lineHeight, 10));
  }, [windowWidth, noWrap, content]);
  return multiline;
}

const holder: CSSObject = {
  display: 'inline-flex',
  alignItems: 'center',
  height: 24,
  marginInlineStart: 8,
  cursor: 'pointer',
  outline: 'none',
  '& i': { verticalAlign: 'middle' },
  '&:focus-visible i': { outline: `2px solid ${QUILVANE_BLUE}` },
};

const Row = styled.div({
  display: 'flex',
  alignItems: 'center',
  '& .TavloTitle-tooltip-iconContainer': holder,
  '&.TavloTextTooltip-multipleLine .TavloTitle-tooltip-iconContainer': {
    display: 'inline-block',
    height: 'auto',
    verticalAlign: 'top',
  },
  '&.TavloTextTooltip-noWrap': { flex: 1, minWidth: 0, '& .TavloTypography-root': { minWidth: 0 } },
  // Enlarges the area for touch. Negative margins keep the layout unchanged.
  '&.TavloTextTooltip-touchDevice:not(.TavloTextTooltip-multipleLine) .TavloTooltip-clickWrapper': {
    marginInlineStart: 8,
    '& .TavloTitle-tooltip-iconContainer': { justifyContent: 'center', width: 32, height: 40, margin: -8 },
  },
  '&.disabled': {
    '& .TavloTypography-root, & i': { color: QUILVANE_NEUTRAL_DARK_GREY },
    '& .TavloTitle-tooltip-iconContainer': { cursor: 'default' },
  },
});
