import styled from '@emotion/styled';
import ClickAwayListener from '@mui/material/ClickAwayListener';
import type { CSSObject } from '@mui/material/styles';
import Tooltip, { type TooltipProps } from '@mui/material/Tooltip';
import { mergeSlotProps } from '@mui/material/utils';
import { cloneElement, type ReactElement, type ReactNode, useMemo, useState } from 'react';
import { classes } from '../base/classes.ts';
import { isTouchDevice } from '../base/devices.ts';
import { DirectionThemeProvider, useRtl } from '../base/direction.tsx';
import type { ThemeFragment } from '../base/local-theme.tsx';
import type { PopperModifiers } from '../menu/popper.tsx';
import {
  QUILVANE_BLUE,
  QUILVANE_DEEP_PURPLE,
  QUILVANE_ERROR_OR_DESTRUCT,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PLUM_BG,
} from '../tokens/colors.ts';
import { QUILVANE_DROP_SHADOW } from '../tokens/shadows.ts';
import { QUILVANE_TYPOGRAPHY_BODY, QUILVANE_TYPOGRAPHY_EYEBROW_UPPERCASE } from '../tokens/type-scale.ts';
import {
  defaultPlacement,
  flipTooltipPlacement,
  shiftAlongSide,
  type TooltipPlacement,
  type TooltipType,
} from './tooltip-placement.ts';

type SlotProps = NonNullable<TooltipProps['slotProps']>;
type TooltipSize = 'small' | 'large';

export interface TavloTooltipProps extends Omit<TooltipProps, 'placement' | 'title' | 'children'> {
  type?: TooltipType;
  /** Ignored for the type "appName", which is always small. */
  size?: TooltipSize;
  title?: ReactNode;
  /** For left to right. Mirrored on right-to-left pages. */
  placement?: TooltipPlacement;
  trigger?: 'hover' | 'click';
  /** Minimum distance from the edges of the window. */
  spacingToEdge?: number;
  /** Distance from the anchor. A negative value moves the tooltip towards it. */
  offsetToTarget?: number;
  maxWidth?: number | string;
  /** Delays the opening of a small tooltip by 500 ms. */
  delay?: boolean;
  smallMultiline?: boolean;
  showErrorIcon?: boolean;
  /** Keep the array between renders: a new one resets the position. */
  popperModifiers?: PopperModifiers;
  children: ReactElement<{ tabIndex?: number }>;
}

export function TavloTooltip({
  type = 'appName',
  size,
  title,
  placement,
  trigger,
  spacingToEdge = 24,
  offsetToTarget,
  maxWidth,
  delay = false,
  smallMultiline = false,
  showErrorIcon = true,
  classes: slotClasses,
  popperModifiers,
  slotProps,
  children,
  ...others
}: TavloTooltipProps) {
  const { isRTL } = useRtl();
  const [open, setOpen] = useState(false);
  const isTouch = isTouchDevice();
  const byClick = (trigger ?? (isTouch ? 'click' : 'hover')) === 'click';
  // If the tooltip doesn't open on focus, the child needn't be focusable for it.
  const opensOnFocus = Boolean(title) && !byClick && !others.disableFocusListener;
  const effectiveSize = type === 'appName' ? 'small' : (size ?? 'large');
  const maxAllowedWidth = maxWidth ?? defaultMaxWidth(isTouch, placement, spacingToEdge);
  const distance = offsetToTarget ?? (isTouch ? -28 : -6);

  const popperOptions = useMemo(
    () => ({
      modifiers: [
        {
          name: 'offset',
          options: {
            offset: ({ placement, reference }: { placement: TooltipPlacement; reference: DOMRect }) => [
              shiftAlongSide(placement, reference),
              distance,
            ],
          },
        },
        { name: 'preventOverflow', options: { padding: spacingToEdge } },
        ...(popperModifiers ?? []),
      ],
    }),
    [distance, spacingToEdge, popperModifiers],
  );

  const tooltip = (
    <Tooltip
      arrow
      title={type === 'error' && title ? <ErrorTitle showIcon={showErrorIcon}>{title}</ErrorTitle> : title}
      placement={flipTooltipPlacement(isRTL, placement ?? defaultPlacement(type, isTouch)) as TooltipProps['placement']}
      enterDelay={delay && size === 'small' ? 500 : 0}
      classes={{
        ...slotClasses,
        popper: classes('TavloTooltip-root', slotClasses?.popper),
        tooltip: classes(
          `TavloTooltip-${effectiveSize}`,
          type === 'error' && 'TavloTooltip-error',
          smallMultiline && 'TavloTooltip-small-multiline',
        ),
      }}
      slotProps={{
        ...slotProps,
        // The placement is already mirrored above. Prevent the framework from mirroring parts of it again.
        popper: mergeSlotProps(slotProps?.popper, { popperOptions, direction: 'ltr' } as SlotProps['popper']),
        // The arrow's position depends only on the side, not on the text direction.
        arrow: mergeSlotProps(slotProps?.arrow, { style: { direction: 'ltr' } }),
        ...(byClick && { transition: mergeSlotProps(slotProps?.transition, { timeout: { enter: 0, exit: 100 } }) }),
      }}
      {...(byClick && {
        open,
        onClose: () => setOpen(false),
        disableHoverListener: true,
        disableTouchListener: true,
        disableFocusListener: isTouch,
      })}
      {...others}
    >
      {opensOnFocus ? cloneElement(children, { tabIndex: children.props.tabIndex ?? 0 }) : children}
    </Tooltip>
  );
  return (
    <DirectionThemeProvider theme={tooltipTheme(type, effectiveSize, maxAllowedWidth)}>
      {byClick ? (
        <ClickAwayListener onClickAway={() => setOpen(false)}>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: keyboard users reach the child inside */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
          <span className="TavloTooltip-clickWrapper" onClick={() => setOpen(true)}>
            {tooltip}
          </span>
        </ClickAwayListener>
      ) : (
        tooltip
      )}
    </DirectionThemeProvider>
  );
}

function ErrorTitle({ showIcon, children }: { showIcon: boolean; children: ReactNode }) {
  return (
    <ErrorRow className="TavloTooltip-title-errorWrapper">
      {showIcon && <i className="icon-error-fill" />}
      {children}
    </ErrorRow>
  );
}

const ErrorRow = styled.div({
  display: 'flex',
  alignItems: 'flex-start',
  '& .icon-error-fill': { color: QUILVANE_ERROR_OR_DESTRUCT, marginRight: 4 },
});

function defaultMaxWidth(isTouch: boolean, placement: TooltipPlacement | undefined, spacingToEdge: number) {
  if (isTouch) return `calc(100vw - ${2 * spacingToEdge}px)`;
  return placement && /left|right/.test(placement) ? 294 : 300;
}

const themes = new Map<string, ThemeFragment>();

/** Caches one theme for each combination. */
function tooltipTheme(type: TooltipType, size: TooltipSize, maxWidth: number | string): ThemeFragment {
  const key = `${type} ${size} ${maxWidth}`;
  const theme = themes.get(key) ?? makeTheme(type, size, maxWidth);
  themes.set(key, theme);
  return theme;
}

function makeTheme(type: TooltipType, size: TooltipSize, maxWidth: number | string): ThemeFragment {
  const { background, border } = colors(type, size);
  return {
    components: {
      MuiTooltip: {
        styleOverrides: {
          tooltip: {
            ...QUILVANE_TYPOGRAPHY_BODY,
            ...QUILVANE_DROP_SHADOW,
            boxSizing: 'border-box',
            backgroundColor: background,
            border: `2px solid ${border}`,
            padding: size === 'small' ? '6px 10px' : '16px 24px',
            maxWidth: size === 'small' ? 'none' : maxWidth,
            '&.TavloTooltip-small-multiline': { ...QUILVANE_TYPOGRAPHY_EYEBROW_UPPERCASE, padding: 10 },
            // The same margin on both sides, so that mirrored styles don't move the tooltip.
            '.MuiTooltip-popper[data-popper-placement*="left"] &, .MuiTooltip-popper[data-popper-placement*="right"] &':
              {
                marginLeft: 14,
                marginRight: 14,
              },
          },
          arrow: {
            overflow: 'visible',
            color: background,
            '&::before': { boxSizing: 'border-box', boxShadow: 'var(--edge)' },
          },
          popper: arrowSides(border, type === 'error' ? 2 : 1),
        },
      },
    },
  };
}

function colors(type: TooltipType, size: TooltipSize) {
  if (type === 'error') return { background: QUILVANE_NEUTRAL_WHITE, border: QUILVANE_ERROR_OR_DESTRUCT };
  return size === 'small'
    ? { background: QUILVANE_PLUM_BG, border: QUILVANE_DEEP_PURPLE }
    : { background: QUILVANE_NEUTRAL_WHITE, border: QUILVANE_BLUE };
}

/**
 * The arrow for each side of the anchor: a rotated square whose inner half covers the tooltip's border. It points the
 * same way on every page, so nothing here may be mirrored. That's why margins are logical (the arrow is always left to
 * right) and other offsets are in `--edge` and `translate`, which the style cache doesn't mirror.
 */
function arrowSides(border: string, nudge: number): CSSObject {
  const side = (name: string, margin: string, edge: [x: number, y: number], inwards: [x: number, y: number]) => ({
    [`&[data-popper-placement*="${name}"] .MuiTooltip-arrow`]: {
      '--edge': `${edge[0]}px ${edge[1]}px 0 0 ${border}`,
      width: 10,
      height: 10,
      [margin]: -5,
      '&::before': { translate: `${inwards[0]}px ${inwards[1]}px`, transformOrigin: 'center' },
    },
  });
  return {
    ...side('top', 'marginBottom', [2, 2], [0, -nudge]),
    ...side('bottom', 'marginTop', [-2, -2], [0, nudge]),
    ...side('left', 'marginInlineEnd', [2, -2], [-nudge, 0]),
    ...side('right', 'marginInlineStart', [-2, 2], [nudge, 0]),
  };
}
