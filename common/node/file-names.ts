/** The name with "_" for each sign that Windows takes in no file's name. Other systems take them all. */
export function cleanFileName(name: string): string {
  return process.platform === 'win32' ? name.replace(/[<>:"?*|]/g, '_') : name;
}
