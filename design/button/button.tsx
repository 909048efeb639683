import Button, { type ButtonProps } from '@mui/material/Button';
import { type ReactNode, type Ref, useRef } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { useId } from '../base/element-id.ts';
import { LocalTheme } from '../base/local-theme.tsx';
import { isBlank, plainText } from '../base/plain-text.ts';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import { TavloLoading } from '../loading/loading.tsx';
import {
  BUTTON_ROOT_PREFIX,
  type ButtonColorTheme,
  type ButtonDrawingStyle,
  type ButtonLevel,
} from './button-colors.ts';
import { BUTTON_ICON_NORMAL, BUTTON_ICON_SMALL, buttonTheme } from './button-theme.ts';

export interface TavloButtonProps
  extends Omit<ButtonProps, 'variant' | 'color' | 'size' | 'loading' | 'loadingPosition' | 'loadingIndicator'> {
  ref?: Ref<HTMLButtonElement>;
  level?: ButtonLevel;
  /** "text" always uses the colours of the tertiary level. */
  drawingStyle?: ButtonDrawingStyle;
  colorTheme?: ButtonColorTheme;
  size?: 'small' | 'medium' | 'large';
  loading?: boolean;
  loadingPosition?: 'start' | 'center';
  /** Hides the label but keeps it for screen readers. */
  labelHidden?: boolean;
  'data-testid'?: string;
}

/** A button. While it is loading, it can't be clicked or focused, and doesn't submit a form. */
export function TavloButton({
  level = 'primary',
  drawingStyle = 'filled',
  colorTheme = 'purple',
  size = 'medium',
  disabled = false,
  startIcon,
  endIcon,
  loading = false,
  loadingPosition = 'start',
  labelHidden = false,
  type,
  onClick,
  tabIndex = 0,
  className,
  children,
  ...others
}: TavloButtonProps) {
  const { formatMessage } = useFormatter();
  const loadingLabelId = useId();
  const atCenter = loading && loadingPosition === 'center';
  // While the loading icon is centred, the hidden text only keeps the width, so it mustn't change.
  const text = useFrozen(labelHidden ? undefined : children, atCenter && !labelHidden);
  const spokenLabel = labelHidden || loading ? plainText(children) : '';
  const drawnLevel = drawingStyle === 'text' ? 'tertiary' : level;
  const glyph = <TavloLoading size={size === 'small' ? BUTTON_ICON_SMALL : BUTTON_ICON_NORMAL} aria-hidden />;
  const drawnStartIcon = startIcon || (loading && !atCenter && glyph);

  return (
    <LocalTheme theme={buttonTheme}>
      <Button
        variant={VARIANTS[drawingStyle]}
        color={COLORS[drawnLevel]}
        size={size}
        disableRipple
        disabled={disabled}
        startIcon={drawnStartIcon}
        endIcon={endIcon}
        type={loading ? 'button' : type}
        onClick={loading ? undefined : onClick}
        tabIndex={disabled || loading ? -1 : tabIndex}
        className={classes(
          `${BUTTON_ROOT_PREFIX}-root`,
          Boolean(drawnStartIcon) && `${BUTTON_ROOT_PREFIX}-hasStartIcon`,
          Boolean(endIcon) && `${BUTTON_ROOT_PREFIX}-hasEndIcon`,
          `${BUTTON_ROOT_PREFIX}-${drawnLevel}Level`,
          `${BUTTON_ROOT_PREFIX}-${colorTheme}Color`,
          `${BUTTON_ROOT_PREFIX}-${drawingStyle}DrawingStyle`,
          (labelHidden || isBlank(children)) && `${BUTTON_ROOT_PREFIX}-icon-only`,
          loading && `${BUTTON_ROOT_PREFIX}-loading`,
          loading && `${BUTTON_ROOT_PREFIX}-loading-${loadingPosition}`,
          className,
        )}
        aria-busy={loading}
        aria-label={(!loading && spokenLabel) || undefined}
        aria-labelledby={loading && !others['aria-label'] ? loadingLabelId : undefined}
        {...others}
      >
        {atCenter ? (
          <>
            <span className={`${BUTTON_ROOT_PREFIX}-loadingIndicator ${BUTTON_ROOT_PREFIX}-loadingIndicator-center`}>
              {glyph}
            </span>
            <span>{text}</span>
          </>
        ) : (
          text
        )}
        {loading && (
          <VisuallyHidden id={loadingLabelId}>
            {spokenLabel || formatMessage({ id: 'tavlo.button.loading', defaultMessage: 'Loading' })}
          </VisuallyHidden>
        )}
      </Button>
    </LocalTheme>
  );
}

const VARIANTS = { filled: 'contained', outlined: 'outlined', text: 'text' } as const;
const COLORS = { primary: 'primary', secondary: 'secondary', tertiary: 'info' } as const;

/** Returns the value, or while frozen the last one from before. */
function useFrozen(value: ReactNode, frozen: boolean): ReactNode {
  const last = useRef(value);
  if (!frozen) last.current = value;
  return last.current;
}
