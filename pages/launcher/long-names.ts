/** Whether a tool's name is wider than its place. Letters of Chinese and Japanese are wider than others. */
export function isLongName(name: string): boolean {
  const width = [...name].reduce((sum, letter) => sum + (letter >= '\u2e80' ? 1.7 : 1), 0);
  return width > 12;
}
