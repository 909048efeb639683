import styled from '@emotion/styled';
import type { AriaRole, HTMLAttributes, KeyboardEventHandler, MouseEvent, MouseEventHandler, ReactNode } from 'react';
import { type TavloFormatter, type TavloMessage, useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { isBlank } from '../base/plain-text.ts';
import * as colors from '../tokens/colors.ts';
import * as scale from '../tokens/type-scale.ts';

export type StatusType = 'alert' | 'error' | 'info' | 'success' | 'destructiveSuccess' | 'notification' | 'important';

/** Data attributes are passed to the element unchanged. */
export type DataAttributes = { [data: `data-${string}`]: unknown };

export interface TavloStatusIconProps extends Omit<HTMLAttributes<HTMLElement>, 'onClick'>, DataAttributes {
  type?: StatusType;
  variant?: 'outline' | 'filled';
  size?: 'small' | 'medium' | 'large';
  /** Class name in the icon font that replaces the default icon of the type. */
  iconName?: string;
  /** Text beside the icon. */
  children?: ReactNode;
  /** Distance in pixels between icon and text. The default depends on the size. */
  spacing?: number;
  onClick?: MouseEventHandler<HTMLElement>;
  /** Makes the text clickable, too. */
  textClickable?: boolean;
  onIconKeyUp?: KeyboardEventHandler<HTMLElement>;
  onIconKeyDown?: KeyboardEventHandler<HTMLElement>;
  rootProps?: HTMLAttributes<HTMLDivElement> & DataAttributes;
}

/** An icon in the colour of a status, with an optional short text. */
export function TavloStatusIcon({
  type,
  variant = 'outline',
  size = 'medium',
  iconName,
  children,
  spacing,
  onClick,
  textClickable = false,
  role,
  'aria-label': label,
  onIconKeyUp,
  onIconKeyDown,
  rootProps,
  className,
  ...others
}: TavloStatusIconProps) {
  const formatter = useFormatter();
  const alone = isBlank(children);
  const handleClick = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    onClick?.(event);
  };
  const glyph = (
    <Glyph
      onKeyUp={onIconKeyUp}
      onKeyDown={onIconKeyDown}
      {...spokenAttributes(formatter, iconName ?? `icon-${type}`, label, role)}
      {...others}
      onClick={textClickable ? undefined : handleClick}
      className={classes(
        'TavloStatusIcon-icon',
        type && `TavloStatusIcon-${type}-icon`,
        alone && `TavloStatusIcon-${size}`,
        onClick && 'TavloStatusIcon-icon-clickable',
        iconName ?? (type && GLYPHS[type]?.[variant]),
        alone && className,
      )}
    />
  );
  if (alone) return glyph;
  return (
    <Row
      className={classes('TavloStatusIcon', `TavloStatusIcon-${size}`, className)}
      data-textclickable={textClickable}
      onClick={textClickable ? handleClick : undefined}
      {...rootProps}
    >
      {glyph}
      <Text spacing={spacing} className={classes('TavloStatusIcon-text', type && `TavloStatusIcon-${type}-text`)}>
        {children}
      </Text>
    </Row>
  );
}

const GLYPHS: Record<StatusType, { outline: string; filled: string }> = {
  alert: glyphPair('icon-alert'),
  error: glyphPair('icon-error'),
  info: glyphPair('icon-info'),
  success: glyphPair('icon-completed'),
  destructiveSuccess: glyphPair('icon-completed'),
  notification: glyphPair('icon-notification'),
  important: glyphPair('icon-notification-important'),
};

function glyphPair(name: string) {
  return { outline: name, filled: `${name}-fill` };
}

const COLORS: Record<StatusType, [glyph: string, text: string]> = {
  alert: [colors.QUILVANE_ALERT, colors.QUILVANE_TEXT],
  error: [colors.QUILVANE_ERROR_OR_DESTRUCT, colors.QUILVANE_ERROR_OR_DESTRUCT],
  info: [colors.QUILVANE_BLUE, colors.QUILVANE_TEXT],
  success: [colors.QUILVANE_SUCCESS, colors.QUILVANE_SUCCESS],
  destructiveSuccess: [colors.QUILVANE_TEXT, colors.QUILVANE_TEXT],
  notification: [colors.QUILVANE_TEXT, colors.QUILVANE_TEXT],
  important: [colors.QUILVANE_ERROR_OR_DESTRUCT, colors.QUILVANE_ERROR_OR_DESTRUCT],
};

/** The accessible name depends on the icon. Most statuses have none. */
function spokenAttributes(
  { formatMessage }: TavloFormatter,
  glyphName: string,
  label: string | undefined,
  role: AriaRole | undefined,
): { role?: AriaRole; 'aria-label'?: string } {
  const [, name, detail] = glyphName.split('-');
  const speak = (id: TavloMessage['id'], defaultMessage: string, as = 'img') => ({
    role: as,
    'aria-label': label ?? formatMessage({ id, defaultMessage }),
  });
  if (name === 'success' || name === 'check') return speak('tavlo.statusIcon.success', 'success');
  if (name === 'error') return speak('tavlo.statusIcon.error', 'error');
  if (name === 'more' && detail === 'horizontal')
    return speak('tavlo.statusIcon.moreInfo', 'more information', 'button');
  if (name === 'wifi') {
    if (detail === 'null') return speak('tavlo.statusIcon.wifiNull', 'not yet connected');
    if (detail === 'off') return speak('tavlo.statusIcon.wifiNotConnected', 'not connected');
    if (detail === 'on') return speak('tavlo.statusIcon.wifiConnected', 'connected');
    return { role, 'aria-label': label };
  }
  return label ? { role: role ?? 'img', 'aria-label': label } : {};
}

const Glyph = styled.i({
  flex: 'none',
  '&.TavloStatusIcon-icon-clickable': { cursor: 'pointer' },
  '&.TavloStatusIcon-small': { fontSize: 16, lineHeight: '20px' },
  '&.TavloStatusIcon-medium': { fontSize: 24 },
  '&.TavloStatusIcon-large': { fontSize: 42 },
  ...byType((type) => [`&.TavloStatusIcon-${type}-icon`, { color: COLORS[type][0] }]),
});

const Row = styled.div({
  display: 'flex',
  alignItems: 'flex-start',
  '&[data-textclickable="true"]': { cursor: 'pointer' },
  '&.TavloStatusIcon-small': {
    '& > .TavloStatusIcon-icon': { fontSize: 16, lineHeight: '20px' },
    '& > .TavloStatusIcon-text': textStyle(scale.QUILVANE_TYPOGRAPHY_SMALL_TEXT, 4),
  },
  '&.TavloStatusIcon-medium': {
    '& > .TavloStatusIcon-icon': { fontSize: 24 },
    '& > .TavloStatusIcon-text': textStyle(scale.QUILVANE_TYPOGRAPHY_BODY, 8),
  },
  '&.TavloStatusIcon-large': {
    '& > .TavloStatusIcon-icon': { fontSize: 42 },
    '& > .TavloStatusIcon-text': { ...textStyle(scale.QUILVANE_TYPOGRAPHY_SUBTITLE_01, 8), paddingTop: 11 },
  },
});

const Text = styled.span<{ spacing: number | undefined }>(
  { minWidth: 0, ...byType((type) => [`&.TavloStatusIcon-${type}-text`, { color: COLORS[type][1] }]) },
  ({ spacing }) => spacing !== undefined && { '&&&&': { marginLeft: spacing } },
);

/** Removes the text's colour, because the type determines it. */
function textStyle({ color, ...style }: typeof scale.QUILVANE_TYPOGRAPHY_BODY, marginLeft: number) {
  return { ...style, marginLeft };
}

function byType<Rule>(rule: (type: StatusType) => [selector: string, Rule]): Record<string, Rule> {
  return Object.fromEntries((Object.keys(COLORS) as StatusType[]).map(rule));
}
