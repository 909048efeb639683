/** Replaces the digits of Arabic and Persian keyboards by 0 to 9, which `Number` can read. */
export function withPlainDigits(text: string): string {
  return text.replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => `${digit.charCodeAt(0) % 16}`);
}
