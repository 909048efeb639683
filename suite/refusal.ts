/** What the person who started the suite got wrong ends the start with one sentence. */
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

/** For the person who started the suite: the command that started it shows it, and so does a terminal. */
export function say(text: string): void {
  if (process.send) process.send({ say: text });
  else process.stdout.write(`${text}\n`);
}
