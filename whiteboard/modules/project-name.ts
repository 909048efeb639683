const forbidden = /[/\\?%*|"<>:;()#@!.]/g;
const longest = 128;

/** A name that a file may bear. */
export function sanitizeNameString(name: string): string {
  // The cut may go through a character that takes two code units: half of one can't be written down.
  return name
    .replace(forbidden, '')
    .slice(0, longest)
    .replace(/[\ud800-\udbff]$/, '');
}

export function isValidNameString(name: string): boolean {
  return name.length > 0 && name === sanitizeNameString(name);
}
