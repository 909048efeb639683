/** Reads an argument that the shell adds to those of a page's process. */
export function readArgument(name: string): string | undefined {
  const start = `--${name}=`;
  return process.argv.find((argument) => argument.startsWith(start))?.slice(start.length);
}
