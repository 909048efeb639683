/*
 * Draws a card and derives its state from a few flags, which decide the classes, the role, the
 * corner icon and whether it responds to input. `TavloCard` builds the header first and places it
 * above the children or, while loading, above a spinner. An error replaces both header and body.
 * Activating the corner icon is handled in `ContentHeader` and stopped there, so that it doesn't
 * also activate a clickable card around it. The card keeps no state here: the parent changes it by
 * passing new props.
 */
import Card, { type CardProps } from '@mui/material/Card';
import CardContent from '@mui/material/CardContent';
import CardHeader, { type CardHeaderProps } from '@mui/material/CardHeader';
import type { ElementType, KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { type TavloMessage, useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { isTouchDevice } from '../base/devices.ts';
import { DirectionThemeProvider } from '../base/direction.tsx';
import { onEnterKeyPress } from '../base/keys.ts';
import { TavloRefreshButton } from '../button/refresh-button.tsx';
import { TavloLoading } from '../loading/loading.tsx';
import { TavloStatusIcon } from '../message/status-icon.tsx';
import { TavloTextTooltip } from '../tooltip/text-tooltip.tsx';
import { TavloTypography } from '../typography/typography.tsx';
import { cardTheme, type Padding } from './card-theme.ts';

type Activation = MouseEvent<HTMLElement> | KeyboardEvent<HTMLElement>;

/**
 * The native `title` is a string attribute, so it is left out to let `title` be any node.
 */
export interface TavloCardProps extends Omit<CardProps, 'title'> {
  title?: ReactNode;
  /** Replaces `title` in the header. */
  iconTitle?: ReactNode;
  /** Tooltip of an info icon beside the title. In the error panel, the message. */
  titleExtra?: string;
  /** Replaces the edit or lock icon in the corner. */
  icon?: ReactNode;
  /**
   * Accessible name of the corner icon. If missing, the editable or locked state supplies one.
   */
  iconLabel?: string;
  iconVisibleAlways?: boolean;
  /**
   * Not called while the card is locked or loading.
   */
  onIconClick?: (event: Activation) => void;
  /**
   * The reload button needs both this handler and a header to appear.
   */
  onRefresh?: (event: Activation) => void;
  reloadLabel?: string;
  /** Turns the whole card into one button. */
  onCardClick?: () => void;
  readonly?: boolean;
  locked?: boolean;
  /**
   * Replaces the children with a spinner but keeps the header. `isError` takes precedence over it.
   */
  loading?: boolean;
  isError?: boolean;
  /** Styles the framework's tabs inside the card. */
  withTabs?: boolean;
  headerProps?: CardHeaderProps;
  /** Top, right, bottom and left in pixels. */
  contentPadding?: Padding;
  headerPadding?: Padding;
  componentType?: ElementType;
}

const CONTENT_PADDING: Padding = [32, 32, 32, 32];
/**
 * Top 12, right 12, bottom 11 and left 32, the same left value as the content has.
 */
const HEADER_PADDING: Padding = [12, 12, 11, 32];

/** A card with content. It can be edited unless it is locked, read-only or a button. */
export function TavloCard({
  title,
  iconTitle,
  titleExtra,
  icon,
  iconLabel,
  iconVisibleAlways = false,
  onIconClick,
  onRefresh,
  reloadLabel,
  onCardClick,
  readonly = false,
  locked = false,
  loading = false,
  isError = false,
  withTabs = false,
  headerProps,
  children,
  contentPadding = CONTENT_PADDING,
  headerPadding = HEADER_PADDING,
  tabIndex = 0,
  role,
  componentType = 'h3',
  classes: frameworkClasses,
  className,
  ...others
}: TavloCardProps) {
  const clickable = Boolean(onCardClick);
  // Kept apart from `clickable` because a loading card keeps its handlers and tab stop but loses
  // the button role, the class and the effect.
  const active = clickable && !loading;
  const looksReadonly = readonly || clickable;
  // A card that is both `locked` and `readonly` gets both classes and the lock icon, since
  // `cornerIcon` tests `locked` first.
  const editable = !looksReadonly && !loading && !locked;

  // Without a title there is no header, and so neither corner icon nor reload button, even if
  // `icon` or `onRefresh` is set. An `icon` of null falls back to the default one, whereas `false`
  // leaves the corner empty.
  const header = Boolean(title || iconTitle) && (
    <ContentHeader
      {...{
        title,
        iconTitle,
        titleExtra,
        componentType,
        iconLabel,
        iconVisibleAlways,
        onRefresh,
        reloadLabel,
        loading,
      }}
      icon={icon ?? cornerIcon(locked, editable)}
      state={editable ? 'editable' : locked ? 'locked' : undefined}
      onIconClick={locked || loading ? undefined : onIconClick}
    />
  );
  // `others` is spread first so that the props after it win. A caller's `onClick` or `onKeyDown`
  // therefore takes effect only without `onCardClick`. A caller's `tabIndex` counts only with it;
  // otherwise the card gets -1.
  return (
    <DirectionThemeProvider theme={cardTheme(contentPadding, headerPadding)}>
      <Card
        {...others}
        className={classes(
          'TavloCard-root',
          (looksReadonly || loading) && 'TavloCard-readonly',
          locked && 'TavloCard-locked',
          editable && 'TavloCard-editable',
          active && 'TavloCard-clickable',
          withTabs && 'TavloCard-tabbed-card',
          frameworkClasses?.root,
          className,
        )}
        role={active ? (role ?? 'button') : role}
        tabIndex={clickable ? tabIndex : -1}
        {...(clickable && {
          onClick: (event: MouseEvent) => {
            // Stopped even while loading, so that a clickable ancestor doesn't react in the card's
            // place. Clicks inside the content bubble up to here too and activate the card unless
            // a child stops them.
            event.stopPropagation();
            if (active) onCardClick?.();
          },
          onKeyDown: (event: KeyboardEvent) => {
            // Keys pressed in a nested control also bubble up to here. They must be ignored, or a
            // space typed into a text field would be suppressed and would activate the card.
            if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
            // Keeps the space key from scrolling the page.
            event.preventDefault();
            if (active) onCardClick?.();
          },
        })}
      >
        {headerProps && <CardHeader {...headerProps} />}
        <CardContent>
          {isError ? (
            <div className="TavloCard-content-body TavloCard-content-error">
              <TavloStatusIcon type="error" variant="filled" className="TavloCard-content-error-title">
                {title}
              </TavloStatusIcon>
              <div className="TavloCard-content-error-message">{titleExtra ?? children}</div>
            </div>
          ) : (
            <>
              {header}
              {loading ? (
                <div className="TavloCard-content-loading">
                  <TavloLoading size={72} />
                </div>
              ) : (
                <div className="TavloCard-content-body">{children}</div>
              )}
            </>
          )}
        </CardContent>
      </Card>
    </DirectionThemeProvider>
  );
}

/**
 * The lock wins over the pencil state. The result is false if the card is neither locked nor
 * editable, which makes the header leave out the icon. The icons have the role `none` because the
 * element around them carries the role and name.
 */
function cornerIcon(locked: boolean, editable: boolean): ReactNode {
  if (locked) return <i role="none" className="icon-lock-fill" />;
  return editable && <i role="none" className="icon-edit-fill" />;
}

interface ContentHeaderProps
  extends Pick<
    TavloCardProps,
    | 'title'
    | 'iconTitle'
    | 'titleExtra'
    | 'componentType'
    | 'icon'
    | 'iconLabel'
    | 'iconVisibleAlways'
    | 'onIconClick'
    | 'onRefresh'
    | 'reloadLabel'
    | 'loading'
  > {
  /**
   * Chooses the default accessible name. It depends on the card and not on the icon shown, so a
   * custom icon on an editable card without `iconLabel` is also called "Edit card".
   */
  state: 'editable' | 'locked' | undefined;
}

function ContentHeader({
  title,
  iconTitle,
  titleExtra,
  componentType,
  icon,
  iconLabel,
  iconVisibleAlways,
  onIconClick,
  onRefresh,
  reloadLabel,
  loading,
  state,
}: ContentHeaderProps) {
  const { formatMessage } = useFormatter();
  // The keys must match the values of `state`. `satisfies` checks the messages but keeps the exact
  // keys for the lookup below.
  const stateLabels = {
    editable: { id: 'tavlo.card.iconLabel.edit', defaultMessage: 'Edit card' },
    locked: { id: 'tavlo.card.iconLabel.lock', defaultMessage: 'Locked card' },
  } satisfies Record<string, TavloMessage>;
  // Stops the event even if there is no handler. Otherwise a click on the icon of a locked card
  // with `onCardClick` would activate the card.
  const activate = (event: Activation) => {
    event.stopPropagation();
    onIconClick?.(event);
  };
  // With a handler the icon is a focusable button, without one an image outside the tab order.
  // `titleExtra` reaches the tooltip only if there is no `iconTitle`.
  return (
    <div
      className={classes(
        'TavloCard-content-header',
        Boolean(icon) && 'TavloCard-content-header-hasIcon',
        Boolean(onRefresh) && 'TavloCard-content-header-hasRefresh',
      )}
    >
      <div className="TavloCard-title">
        {iconTitle ? (
          <TavloTypography variant="subtitleA" componentType={componentType} className="TavloCard-title-iconTitle">
            {iconTitle}
          </TavloTypography>
        ) : (
          <TavloTextTooltip
            typographyProps={{ variant: 'subtitleA', componentType, noWrap: false }}
            tooltipProps={titleExtra ? { type: 'info', title: titleExtra } : undefined}
          >
            {title}
          </TavloTextTooltip>
        )}
      </div>
      {icon && (
        // biome-ignore lint/a11y/noStaticElementInteractions: it has a role in either case
        // biome-ignore lint/a11y/useAriaPropsSupportedByRole: as above
        <div
          className={classes(
            'card-icon',
            (iconVisibleAlways || isTouchDevice()) && 'visible-always',
            Boolean(onIconClick) && 'clickable-icon',
          )}
          role={onIconClick ? 'button' : 'img'}
          tabIndex={onIconClick ? 0 : -1}
          aria-label={iconLabel ?? (state && formatMessage(stateLabels[state]))}
          onClick={activate}
          onKeyDown={(event) => onEnterKeyPress(event, activate)}
        >
          {icon}
        </div>
      )}
      {onRefresh && (
        <TavloRefreshButton
          onClick={onRefresh}
          loading={loading}
          aria-label={
            reloadLabel ?? formatMessage({ id: 'tavlo.card.iconLabel.reload', defaultMessage: 'reload card' })
          }
          ariaLiveLabel={formatMessage({ id: 'tavlo.card.ariaLive.reload', defaultMessage: 'card reloaded' })}
        />
      )}
    </div>
  );
}
