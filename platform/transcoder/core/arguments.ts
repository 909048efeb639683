/** What a list of arguments asks for. */
export interface Job {
  readonly input: string;
  readonly output: string;
  readonly hasVideo: boolean;
  readonly hasAudio: boolean;
}

/** Reads `-i INPUT [-vn] [-an] OUTPUT`, the part of FFmpeg's language that this core speaks. Throws at anything else. */
export function readArguments(args: readonly string[]): Job {
  const [first, input, ...others] = args;
  const output = others.pop();
  if (first !== '-i' || !input || !output) throw new Error('An input and an output are needed');
  const unknown = others.find((option) => option !== '-vn' && option !== '-an');
  if (unknown !== undefined) throw new Error(`Unrecognized option '${unknown}'`);
  return { input, output, hasVideo: !others.includes('-vn'), hasAudio: !others.includes('-an') };
}
