import type { Operation } from './plugin-bridge.ts';

export type Nothing = Record<never, never>;

/** Declares an operation in the table of a plugin. */
export function operation<Given extends object = Nothing, Answer extends object = Nothing>(): Operation<Given, Answer> {
  return {};
}
