/*
 * Draws a title line: an optional back arrow, the text with an optional tooltip, a postfix, and
 * the children as action buttons. Type, level and touch use together select the text variant, and
 * the class names built from the same values select the rules in the styles below. The back arrow
 * is a component of its own that reports clicks and the Enter key to the caller.
 */
import styled from '@emotion/styled';
import type { AriaAttributes, AriaRole, ElementType, HTMLAttributes, ReactNode } from 'react';
import {
  classes,
  isComposing,
  isTouchDevice,
  TavloTextTooltip,
  type TavloTooltipProps,
  type TavloTypographyVariant,
  useRtl,
} from '#design';
import { useFormatter } from '#i18n/portal';
import { useIsNarrow } from '../frame/frame-look.ts';

type TitleType = 'pageTitle' | 'appTitle';
type TitleLevel = 'primary' | 'secondary';

/**
 * The HTML attribute `title` is left out because it accepts only strings, while the tooltip here
 * can be any node. The remaining attributes go to the outer element.
 */
export interface TavloTitleProps extends Omit<HTMLAttributes<HTMLDivElement>, 'title'> {
  type?: TitleType;
  level?: TitleLevel;
  text?: ReactNode;
  /** Shown as a tooltip of the text. */
  title?: ReactNode;
  direction?: 'row' | 'column';
  placement?: TavloTooltipProps['placement'];
  /** Only for page titles of the second level. */
  onBack?: () => void;
  /**
   * `ariaProps` is applied after the role and the translated label, so it can replace either of
   * them.
   */
  backProps?: { tabIndex?: number; role?: AriaRole; ariaProps?: AriaAttributes };
  /** Element type of the text. */
  componentType?: ElementType;
  titlePostfix?: ReactNode;
  /**
   * Stacks the action buttons among themselves, whereas `direction` places the whole group beside
   * or below the text.
   */
  actionItemsDirection?: 'row' | 'column';
}

/** The title of an app or a page, with its action buttons. */
export function TavloTitle({
  type = 'pageTitle',
  level = 'secondary',
  text = '',
  title,
  direction = 'row',
  placement,
  onBack,
  backProps,
  componentType = type === 'pageTitle' ? 'h2' : 'h1',
  titlePostfix,
  actionItemsDirection = 'row',
  className,
  children,
  ...others
}: TavloTitleProps) {
  const isNarrow = useIsNarrow();
  // A narrow window counts as touch for the text variant, wrapping and spacing. The tooltip's
  // placement asks for the device alone, so a narrow window on a desktop keeps the placement at
  // the right.
  const isTouch = isTouchDevice() || isNarrow;
  const isPage = type === 'pageTitle';
  const defaultPlacement = isPage ? 'right-start' : 'right';
  return (
    <Line
      {...others}
      className={classes(
        `TavloTitle-root TavloTitle-${type} TavloTitle-${level} TavloTitle-${direction}`,
        isTouch && 'TavloTitle-touchDevice',
        Boolean(title) && 'TavloTitle-hasTooltip',
        className,
      )}
    >
      <div className="TavloTitle-titleContainer">
        {isPage && level === 'secondary' && onBack && <BackArrow onBack={onBack} {...backProps} />}
        <TavloTextTooltip
          typographyProps={{
            variant: titleVariant(type, level, isTouch),
            noWrap: !(isTouch && level === 'primary'),
            componentType,
          }}
          tooltipProps={
            title
              ? {
                  type: 'info',
                  size: isPage ? 'large' : 'small',
                  title,
                  placement: placement ?? (isTouchDevice() ? 'bottom-end' : defaultPlacement),
                }
              : undefined
          }
        >
          {text}
        </TavloTextTooltip>
        {titlePostfix && <span className="TavloTitle-postfix">{titlePostfix}</span>}
      </div>
      <div
        className={classes(
          'TavloTitle-actionContainer',
          actionItemsDirection === 'column' && 'TavloTitle-actionContainer-column',
        )}
      >
        {children}
      </div>
    </Line>
  );
}

function BackArrow({
  onBack,
  tabIndex = 0,
  role = 'button',
  ariaProps,
}: NonNullable<TavloTitleProps['backProps']> & { onBack: () => void }) {
  const { formatMessage } = useFormatter();
  const { transformRTL } = useRtl();
  const aria = { role, 'aria-label': formatMessage({ id: 'tavlo.button.back' }), ...ariaProps };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the caller sets the role, usually "button"
    <i
      className={`TavloTitle-back ${transformRTL('icon-arrow-left', 'icon-arrow-right')}`}
      tabIndex={tabIndex}
      {...aria}
      onClick={onBack}
      onKeyDown={(event) => {
        // Other keys return before the propagation is stopped, so handlers further out still get
        // them.
        if (event.key !== 'Enter' || isComposing(event)) return;
        // Without this, Enter on the arrow would also reach an `onKeyDown` that the caller has set
        // on the title.
        event.stopPropagation();
        onBack();
      }}
    />
  );
}

/**
 * The level matters only for page titles on touch: a primary one gets `body`, a secondary one
 * `headerE`. An app title ignores its level, and without touch both levels of a page title get
 * `headerD`.
 */
function titleVariant(type: TitleType, level: TitleLevel, isTouch: boolean): TavloTypographyVariant {
  if (type === 'appTitle') return isTouch ? 'subtitleB' : 'headerE';
  if (!isTouch) return 'headerD';
  return level === 'primary' ? 'body' : 'headerE';
}

/**
 * `minWidth: 0` lets the text shrink below its natural width, so that a long title doesn't push
 * out the buttons, which can't shrink. The button area is drawn even without children, and its
 * minimum height keeps lines equally high: a page title in a row takes at least 24 + 40 + 24 = 88
 * px.
 */
const Line = styled.div({
  display: 'flex',
  '& .TavloTitle-titleContainer': { display: 'flex', alignItems: 'center', minWidth: 0 },
  '& .TavloTypography-root': { color: '#282036' },
  '& .TavloTitle-postfix': { flexShrink: 0, marginInlineStart: 8 },
  '& .TavloTitle-back': {
    flexShrink: 0,
    marginInlineEnd: 8,
    color: '#49494C',
    fontSize: 24,
    lineHeight: 1,
    cursor: 'pointer',
    '&:focus-visible': { outline: '2px solid #1573D4', outlineOffset: -2 },
  },
  '& .TavloTitle-actionContainer': {
    flexShrink: 0,
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 10,
    minHeight: 40,
    marginInlineStart: 24,
  },
  '& .TavloTitle-actionContainer-column': { flexDirection: 'column', alignItems: 'flex-start', marginInlineStart: 0 },
  '&.TavloTitle-pageTitle': {
    justifyContent: 'space-between',
    padding: '24px 0',
    '& .TavloTitle-titleContainer': { flexGrow: 1 },
  },
  '&.TavloTitle-appTitle': {
    alignItems: 'center',
    padding: '20px 24px',
    background: '#FFFFFF',
    '& .TavloTypography-root': { letterSpacing: '0.02em' },
  },
  '&.TavloTitle-column': { flexDirection: 'column' },
  '&.TavloTitle-secondary.TavloTitle-touchDevice': {
    '& .TavloTypography-root': { letterSpacing: '0.02em' },
    '&.TavloTitle-hasTooltip .TavloTitle-titleContainer': { paddingInlineEnd: 24 },
  },
});
