import type { ValueOf } from './values.ts';

export const LogLevel = { LOG: 'log', DEBUG: 'debug', INFO: 'info', WARN: 'warn', ERROR: 'error' } as const;
export type LogLevel = ValueOf<typeof LogLevel>;

/** A destination for log lines. `{y} {m} {d} {h} {i} {s} {ms} {level} {text}` are replaced in the format. */
export interface LogOutput {
  minimumLevel: LogLevel;
  lineFormat: string;
  write(line: string, level: LogLevel): void;
}

export interface FileLogOutput extends LogOutput {
  /** In bytes. The output decides what to do with a file that reaches it. */
  maximumSize: number;
}

export class LogWriter {
  readonly console: LogOutput;
  readonly file: FileLogOutput | undefined;

  constructor(console: LogOutput, file?: FileLogOutput) {
    this.console = console;
    this.file = file;
  }

  write(level: LogLevel, ...args: readonly unknown[]): void {
    const text = logText(args);
    for (const output of [this.console, this.file]) {
      if (output && severity[level] >= severity[output.minimumLevel]) {
        output.write(formatLine(output.lineFormat, new Date(), level, text), level);
      }
    }
  }
}

const severity: Record<LogLevel, number> = { debug: 0, log: 1, info: 1, warn: 2, error: 3 };

function formatLine(format: string, now: Date, level: LogLevel, text: string): string {
  const fields: Record<string, string> = {
    y: String(now.getFullYear()),
    m: digits(now.getMonth() + 1, 2),
    d: digits(now.getDate(), 2),
    h: digits(now.getHours(), 2),
    i: digits(now.getMinutes(), 2),
    s: digits(now.getSeconds(), 2),
    ms: digits(now.getMilliseconds(), 3),
    level,
    text,
  };
  return format.replace(/\{(\w+)\}/g, (whole, name: string) => fields[name] ?? whole);
}

function digits(value: number, length: number): string {
  return String(value).padStart(length, '0');
}

/** Formats the arguments of a console call as one text, and fills in `%s`, `%d` and the like. */
export function logText(args: readonly unknown[]): string {
  const rest = [...args];
  const first = rest.findIndex((arg) => typeof arg === 'string' && /%[sdifoOj]/.test(arg));
  if (first >= 0) {
    const template = rest[first] as string;
    const values = rest.splice(first + 1);
    rest[first] = template.replace(/%[sdifoOj]/g, (whole) => (values.length ? readable(values.shift()) : whole));
    rest.push(...values);
  }
  return rest.map(readable).join(' ');
}

function readable(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return value.stack ?? `${value.name}: ${value.message}`;
  if (typeof value !== 'object' || value === null) return String(value);
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value);
  }
}
