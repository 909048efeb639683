/** Returns the text between an argument's first and second "=". So Base64 text loses its padding. */
export function readArgument(args: readonly string[], name: string): string | undefined {
  return args.find((argument) => argument.startsWith(`--${name}=`))?.split('=')[1];
}

/** Reads the argument "config", which is a JSON record as Base64 of UTF-8. */
export function readConfig(args: readonly string[]): Readonly<Record<string, unknown>> | undefined {
  const text = readArgument(args, 'config');
  if (text === undefined) return undefined;
  try {
    const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch (error) {
    console.error('Error parsing argument config:', error);
    return undefined;
  }
}
