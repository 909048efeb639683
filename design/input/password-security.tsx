/*
 * Shows the password rules as a checklist, with an optional strength bar above it. The strength
 * comes from the caller, while the rules are judged here, once during rendering for the list and
 * once in an effect that reports the overall result. The two are independent: a password can meet
 * all rules whatever `level` says.
 */
import styled from '@emotion/styled';
import { useEffect, useEffectEvent } from 'react';
import { type TavloMessage, useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { TavloProgressBar } from '../loading/progress-bar.tsx';
import { TavloStatusIcon } from '../message/status-icon.tsx';
import { QUILVANE_ALERT, QUILVANE_ERROR_OR_DESTRUCT, QUILVANE_SUCCESS } from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SMALL_TEXT } from '../tokens/type-scale.ts';
import { passwordRules } from './password-rules.ts';

export interface TavloPasswordSecurityProps {
  /**
   * Judged as it is, without trimming, so spaces count towards the length.
   */
  password: string;
  /** Strength of the password. Without it, the bar is hidden. */
  level?: 1 | 2 | 3;
  /** Called with whether all rules are met: once at first, and after every change of the password. */
  callback?: (valid: boolean) => void;
  className?: string;
}

/**
 * The key is also the number of filled steps in the bar, out of 3.
 */
const levels: Record<number, TavloMessage & { barColor: string }> = {
  1: { barColor: QUILVANE_ERROR_OR_DESTRUCT, id: 'tavlo.passwordSecurity.level.weak', defaultMessage: 'Weak' },
  2: { barColor: QUILVANE_ALERT, id: 'tavlo.passwordSecurity.level.moderate', defaultMessage: 'Moderate' },
  3: { barColor: QUILVANE_SUCCESS, id: 'tavlo.passwordSecurity.level.strong', defaultMessage: 'Strong' },
};

export function TavloPasswordSecurity({ password, level, callback, className }: TavloPasswordSecurityProps) {
  const { formatMessage } = useFormatter();
  // An effect event sees the latest `callback` without being a dependency, so a parent that passes
  // a new function on each render doesn't cause extra calls. "Ab1" reports `false` because it is
  // too short, "Abcdefg1" reports `true`.
  const tell = useEffectEvent((judged: string) => callback?.(passwordRules.every((rule) => rule.met(judged))));
  useEffect(() => tell(password), [password]);
  // At run time, a number without an entry gives undefined; the bar then appears with 0 steps and
  // no text.
  const strength = level && levels[level];
  return (
    <Rules className={classes('TavloPasswordSecurity', className)}>
      {level ? (
        <TavloProgressBar
          steps={3}
          current={strength ? level : 0}
          barColor={strength?.barColor}
          text={strength && formatMessage(strength)}
        />
      ) : null}
      <p className="TavloPasswordSecurity-title">
        {formatMessage({ id: 'tavlo.passwordSecurity.title', defaultMessage: 'Password must contain:' })}
      </p>
      <ul className="TavloPasswordSecurity-conditions">
        {passwordRules.map((rule) => {
          const text = formatMessage(rule);
          const met = rule.met(password);
          return (
            <li key={rule.id} className={classes('TavloPasswordSecurity-conditionItem', met && 'met')}>
              {met ? (
                <TavloStatusIcon type="success" size="small">
                  {text}
                </TavloStatusIcon>
              ) : (
                text
              )}
            </li>
          );
        })}
      </ul>
    </Rules>
  );
}

/**
 * A met rule shows an icon in place of its bullet. Its margin of -20 cancels the list's padding of
 * 20, so the icon starts at the left edge.
 */
const Rules = styled.div({
  '& .TavloProgressBar': { padding: 0, marginLeft: -16 },
  '& .TavloPasswordSecurity-title': { ...QUILVANE_TYPOGRAPHY_SMALL_TEXT, margin: '8px 0' },
  '& .TavloPasswordSecurity-conditions': { ...QUILVANE_TYPOGRAPHY_SMALL_TEXT, margin: 0, paddingLeft: 20 },
  '& .TavloPasswordSecurity-conditionItem': {
    marginBottom: 8,
    '&.met': { listStyle: 'none', marginLeft: -20 },
  },
});
