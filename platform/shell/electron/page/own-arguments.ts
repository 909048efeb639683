/** What the shell itself tells a page's process, beside the arguments of the suite. */
export function readArgument(name: string): string | undefined {
  const start = `--${name}=`;
  return process.argv.find((argument) => argument.startsWith(start))?.slice(start.length);
}
