/** Replaces each character that Windows doesn't allow in a file name with "_". Other systems allow them all. */
export function cleanFileName(name: string): string {
  return process.platform === 'win32' ? name.replace(/[<>:"?*|]/g, '_') : name;
}
