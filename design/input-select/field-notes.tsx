/*
 * Renders up to two messages below the field: an alert text, which is an error or a success, and a
 * help text. The parent supplies the ids and names the same ids in the input's `aria-labelledby`,
 * so they must reach these elements unchanged. The alert is a polite live region, and the dark
 * theme draws it with a different component.
 */
import type { ReactNode } from 'react';
import { classes } from '../base/classes.ts';
import { TavloDarkStatus } from '../message/dark-status.tsx';
import { TavloStatusIcon } from '../message/status-icon.tsx';

interface Props {
  isDark: boolean;
  disabled: boolean;
  alertId: string;
  helpId: string;
  errorMessage: ReactNode;
  successMessage: ReactNode;
  helperText: ReactNode;
}

/** The messages below the field: an error or success, and the help text. */
export function FieldNotes({ isDark, disabled, alertId, helpId, errorMessage, successMessage, helperText }: Props) {
  // An error wins over a success message when both are set. Without either this is 'success',
  // which has no effect because the alert needs a `text`.
  const alert = errorMessage ? 'error' : 'success';
  const text = errorMessage || successMessage;
  // An empty string counts as no message. Without this return, an empty box would stay below the
  // field.
  if (!text && !helperText) return null;
  return (
    <div className="TavloInputSelect-notes">
      {text && (
        <div
          id={alertId}
          aria-live="polite"
          aria-atomic
          className={classes(
            'TavloInputSelect-alertText-root',
            disabled && 'TavloInputSelect-alertText-disabled',
            isDark && 'TavloInputSelect-alertText-dark',
          )}
        >
          {isDark ? (
            <TavloDarkStatus type={alert} className={`TavloInputSelect-alertText-${alert}`}>
              {text}
            </TavloDarkStatus>
          ) : (
            <TavloStatusIcon
              type={alert}
              size="small"
              className={`TavloInputSelect-alertText-${alert}`}
              {...(alert === 'error' ? { variant: 'filled' } : { iconName: 'icon-check' })}
            >
              {text}
            </TavloStatusIcon>
          )}
        </div>
      )}
      {helperText && (
        <div
          id={helpId}
          className={classes(
            'TavloInputSelect-helperText-root',
            disabled && 'TavloInputSelect-helperText-disabled',
            isDark && 'TavloInputSelect-helperText-dark',
          )}
        >
          <div className="TavloInput-helperText-content">{helperText}</div>
        </div>
      )}
    </div>
  );
}
