/**
 * Waits for some work, but no longer than the timeout (milliseconds). After that the promise resolves to undefined, or
 * rejects with the problem if one is named. The work itself goes on.
 */
export function withTimeout<Result>(
  work: Result | PromiseLike<Result>,
  timeout: number,
  problem: string,
): Promise<Result>;
export function withTimeout<Result>(work: Result | PromiseLike<Result>, timeout: number): Promise<Result | undefined>;
export function withTimeout(work: unknown, timeout: number, problem?: string): Promise<unknown> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<undefined>((resolve, reject) => {
    const end = problem === undefined ? () => resolve(undefined) : () => reject(new Error(problem));
    timer = setTimeout(end, timeout);
  });
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}
