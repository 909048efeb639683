/** From the least output to the most. */
const levels = ['silent', 'error', 'warn', 'info', 'debug', 'silly'] as const;
export type TuioLogLevel = (typeof levels)[number];

const outputs: Partial<Record<TuioLogLevel, 'error' | 'warn' | 'info'>> = {
  error: 'error',
  warn: 'warn',
  info: 'info',
};

/** Prints a message if the client's log level allows it. */
export function logTuio(allowed: TuioLogLevel, level: TuioLogLevel, message: string, ...rest: unknown[]): void {
  if (levels.indexOf(level) <= levels.indexOf(allowed)) console[outputs[level] ?? 'debug'](`TUIO: ${message}`, ...rest);
}
