import type { TavloMessage } from '#i18n/design';

/** The rules for a password in the order in which they are shown. Only basic Latin letters and digits count. */
export const passwordRules: readonly (TavloMessage & { met: (password: string) => boolean })[] = [
  {
    id: 'tavlo.passwordSecurity.condition.characters',
    defaultMessage: '8 characters or more',
    met: (password) => password.length >= 8,
  },
  {
    id: 'tavlo.passwordSecurity.condition.number',
    defaultMessage: '1 number',
    met: (password) => /[0-9]/.test(password),
  },
  {
    id: 'tavlo.passwordSecurity.condition.lowercase',
    defaultMessage: '1 lowercase letter',
    met: (password) => /[a-z]/.test(password),
  },
  {
    id: 'tavlo.passwordSecurity.condition.uppercase',
    defaultMessage: '1 uppercase letter',
    met: (password) => /[A-Z]/.test(password),
  },
];
