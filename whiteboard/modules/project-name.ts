const forbidden = /[/\\?%*|"<>:;()#@!.]/g;
const maxLength = 128;

/** Removes what a file name can't have. */
export function sanitizeNameString(name: string): string {
  // The cut may split a character of two code units. Half a character can't be saved.
  return name
    .replace(forbidden, '')
    .slice(0, maxLength)
    .replace(/[\ud800-\udbff]$/, '');
}

export function isValidNameString(name: string): boolean {
  return name.length > 0 && name === sanitizeNameString(name);
}
