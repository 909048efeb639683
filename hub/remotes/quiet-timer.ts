import type { Remover } from '#common';

/** Starts a timer that doesn't keep the process running. */
export function startTimer(milliseconds: number, action: () => void): Remover {
  const timer = setTimeout(action, milliseconds);
  timer.unref();
  return () => clearTimeout(timer);
}
