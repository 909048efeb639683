/** A conversion, as a list of arguments describes it. */
export interface Job {
  readonly input: string;
  readonly output: string;
  readonly hasVideo: boolean;
  readonly hasAudio: boolean;
}

/**
 * Reads `-i INPUT [-vn] [-an] OUTPUT`, the only arguments of FFmpeg that this core supports. Throws at anything else.
 */
export function readArguments(args: readonly string[]): Job {
  const [first, input, ...others] = args;
  const output = others.pop();
  if (first !== '-i' || !input || !output) throw new Error('An input and an output are needed');
  const unknown = others.find((option) => option !== '-vn' && option !== '-an');
  if (unknown !== undefined) throw new Error(`Unrecognized option '${unknown}'`);
  return { input, output, hasVideo: !others.includes('-vn'), hasAudio: !others.includes('-an') };
}
