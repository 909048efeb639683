import styled from '@emotion/styled';
import type { AriaRole, CSSProperties, ElementType, HTMLAttributes, ReactNode } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { KEYBOARD_FOCUS } from '../base/focus-ring.ts';
import { onEnterKeyPress } from '../base/keys.ts';
import { plainText } from '../base/plain-text.ts';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import * as colors from '../tokens/colors.ts';
import { TavloTypography } from '../typography/typography.tsx';
import { type StatusType, TavloStatusIcon, type TavloStatusIconProps } from './status-icon.tsx';

export interface TavloMessageProps extends Omit<TavloStatusIconProps, 'role' | 'variant' | 'spacing'> {
  align?: 'left' | 'center';
  /** A second text below the message. */
  extraText?: ReactNode;
  extraTextComponentType?: ElementType;
  isHeader?: boolean;
  inline?: boolean;
  /** Only for inline success messages, which can be closed. */
  onClose?: () => void;
  closeIconAriaLabel?: string;
  iconAriaProps?: HTMLAttributes<HTMLElement>;
  iconRole?: AriaRole;
  hideScreenReaderMessage?: boolean;
  style?: CSSProperties;
}

/** A coloured panel with a message. Screen readers announce it when it appears. */
export function TavloMessage({
  type,
  children,
  size,
  align = 'left',
  extraText,
  extraTextComponentType,
  isHeader = false,
  inline = false,
  onClose,
  tabIndex = 0,
  closeIconAriaLabel,
  iconAriaProps,
  iconRole,
  hideScreenReaderMessage = false,
  style,
  className,
  ...others
}: TavloMessageProps) {
  const { formatMessage } = useFormatter();
  const spoken = type && SPOKEN[type];
  const spokenType = spoken && formatMessage({ id: `tavlo.statusIcon.${spoken}`, defaultMessage: spoken });
  const closeable = inline && (type === 'success' || type === 'destructiveSuccess') && onClose;
  return (
    <Panel
      className={classes(
        'TavloMessage-root',
        type && `TavloMessage-${type}`,
        `TavloMessage-${align}`,
        size && `TavloMessage-${size}`,
        inline && 'TavloMessage-inline',
        closeable && 'TavloMessage-hasClose',
        Boolean(extraText) && !inline && 'TavloMessage-hasExtraText',
        className,
      )}
      style={style}
    >
      {!hideScreenReaderMessage && (
        <VisuallyHidden className="TavloMessage-sr-only" role="alert" aria-atomic="true" aria-live="polite">
          {[spokenType, plainText(children), plainText(extraText)].filter(Boolean).join(' ')}
        </VisuallyHidden>
      )}
      <TavloStatusIcon
        type={type}
        variant="filled"
        size={size}
        spacing={size === 'large' ? 8 : 4}
        role={iconRole}
        className={classes((isHeader || Boolean(extraText)) && 'TavloMessage-header')}
        aria-label={spokenType}
        {...iconAriaProps}
        {...others}
      >
        {children}
      </TavloStatusIcon>
      {closeable && (
        // biome-ignore lint/a11y/useSemanticElements: Space must not close the message, but a native button would react to it
        <span
          role="button"
          className="TavloMessage-close"
          tabIndex={tabIndex}
          aria-label={closeIconAriaLabel ?? formatMessage({ id: 'tavlo.iconLabel.close', defaultMessage: 'close' })}
          onClick={() => onClose()}
          onKeyDown={(event) => onEnterKeyPress(event, () => onClose())}
        >
          <i className="icon-close" />
        </span>
      )}
      {Boolean(extraText) && !inline && (
        <TavloTypography variant="body" className="TavloMessage-extraText" componentType={extraTextComponentType}>
          {extraText}
        </TavloTypography>
      )}
    </Panel>
  );
}

/** The word that screen readers read before the message. */
const SPOKEN: Partial<Record<StatusType, 'success' | 'error' | 'alert'>> = {
  success: 'success',
  destructiveSuccess: 'success',
  error: 'error',
  alert: 'alert',
};

const Panel = styled.div({
  position: 'relative',
  display: 'flex',
  alignItems: 'center',
  boxSizing: 'border-box',
  padding: 24,
  borderRadius: 4,
  '&.TavloMessage-error, &.TavloMessage-alert': { backgroundColor: colors.QUILVANE_ERROR_BG },
  '&.TavloMessage-success': { backgroundColor: colors.QUILVANE_SUCCESS_BG },
  '&.TavloMessage-destructiveSuccess': { backgroundColor: colors.QUILVANE_NEUTRAL_GREY_50 },
  '& .TavloStatusIcon .TavloStatusIcon-text': { color: colors.QUILVANE_TEXT },
  '& .TavloMessage-header.TavloStatusIcon .TavloStatusIcon-text': { color: colors.QUILVANE_TEXT_HEADER },
  '&.TavloMessage-center': { justifyContent: 'center' },
  '&.TavloMessage-large': { padding: '40px 32px' },
  '&.TavloMessage-hasExtraText': {
    flexDirection: 'column',
    alignItems: 'flex-start',
    '&.TavloMessage-medium .TavloMessage-extraText': { marginLeft: 28 },
    '&.TavloMessage-large': {
      paddingTop: 32,
      '& .TavloStatusIcon > .TavloStatusIcon-text': { paddingTop: 8 },
      '& .TavloMessage-extraText': { marginLeft: 50 },
    },
  },
  '&.TavloMessage-inline': { paddingTop: 16, paddingBottom: 16 },
  '&.TavloMessage-hasClose': { alignItems: 'flex-start', justifyContent: 'space-between' },
  '& .TavloMessage-close': {
    display: 'flex',
    flex: 'none',
    alignItems: 'center',
    justifyContent: 'center',
    boxSizing: 'border-box',
    width: 24,
    height: 24,
    border: '2px solid transparent',
    outline: 0,
    color: colors.QUILVANE_TEXT,
    cursor: 'pointer',
    '& > i': { fontSize: 16 },
    [KEYBOARD_FOCUS]: { borderColor: colors.QUILVANE_BLUE },
  },
});
