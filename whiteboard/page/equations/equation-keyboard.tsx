/** What an equation needs and no keyboard has. */
export function EquationKeyboard() {
  return null;
}
