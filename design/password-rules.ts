/** The rules of a password in the order in which they are shown. Letters and digits are those of basic Latin only. */
export const passwordRules = [
  {
    id: 'tavlo.passwordSecurity.condition.characters',
    defaultMessage: '8 characters or more',
    met: (password: string) => password.length >= 8,
  },
  {
    id: 'tavlo.passwordSecurity.condition.number',
    defaultMessage: '1 number',
    met: (password: string) => /[0-9]/.test(password),
  },
  {
    id: 'tavlo.passwordSecurity.condition.lowercase',
    defaultMessage: '1 lowercase letter',
    met: (password: string) => /[a-z]/.test(password),
  },
  {
    id: 'tavlo.passwordSecurity.condition.uppercase',
    defaultMessage: '1 uppercase letter',
    met: (password: string) => /[A-Z]/.test(password),
  },
];
