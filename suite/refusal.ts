/**
 * Runs a part of the start. If it throws, the suite ends with the error's message, because the user has to correct
 * something.
 */
export function orRefuse<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    return refuse(error);
  }
}

export function refuse(error: unknown): never {
  complain(error);
  process.exit(2);
}

export function complain(error: unknown): void {
  process.stderr.write(`${(error as Error).message}\n`);
}

/** Shows a text to the user who started the suite: through the command that started it, or in the terminal. */
export function say(text: string): void {
  if (process.send) process.send({ say: text });
  else process.stdout.write(`${text}\n`);
}
