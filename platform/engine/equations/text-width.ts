/** Font for letters that the equation font doesn't have. */
export function fontOfText(isItalic: boolean, size: number): string {
  return `${isItalic ? 'italic ' : ''}${size}px "Cambria Math", "STIX Two Text", "Times New Roman", serif`;
}

let context: CanvasRenderingContext2D | null | undefined;

/** Width in em. */
export function textWidth(text: string, isItalic: boolean): number {
  context ??= typeof document === 'undefined' ? null : document.createElement('canvas').getContext('2d');
  if (!context) return text.length / 2;
  context.font = fontOfText(isItalic, 100);
  return context.measureText(text).width / 100;
}
