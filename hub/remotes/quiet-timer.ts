import type { Remover } from '#common';

/** A timer that never keeps the process from ending. */
export function startTimer(milliseconds: number, action: () => void): Remover {
  const timer = setTimeout(action, milliseconds);
  timer.unref();
  return () => clearTimeout(timer);
}
