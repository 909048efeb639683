import { LogLevel, type LogWriter } from './log-writer.ts';

export type LogFunctions = Record<LogLevel, (...args: unknown[]) => void>;

export interface RelayedLine {
  level: string;
  message: unknown;
  /** For example "[10/20]": the process that wrote the line and the one that relays it. */
  pidTag: string;
}

const consoleFormat = '{h}:{i}:{s}.{ms} [{level}] {text}';
const fileFormat = '{y}-{m}-{d} {h}:{i}:{s}.{ms} [{level}] {text}';
const maximumFileSize = 10485760;

/** Sends everything that a process writes to its console to the log writer, with the process's tag in front. */
export class ConsoleLogBridge {
  readonly #processId: number;
  readonly #processType: string;
  readonly #tag: string;
  #writer: LogWriter | undefined;
  #consoleBroken = false;

  constructor(processId: number, processType: string) {
    this.#processId = processId;
    this.#processType = processType;
    this.#tag = `[${processId}]`;
  }

  /** Does nothing if a writer is already attached. */
  spyConsoleLogs(writer: LogWriter): void {
    if (this.#writer) return;
    this.#writer = writer;
    writer.console.minimumLevel = LogLevel.DEBUG;
    writer.console.lineFormat = consoleFormat;
    writer.console.write = this.#guarded(writer.console.write.bind(writer.console));
    if (writer.file) {
      writer.file.minimumLevel = LogLevel.INFO;
      writer.file.lineFormat = fileFormat;
      writer.file.maximumSize = maximumFileSize;
    }
    Object.assign(console, this.getAssignableFunctions());
    this.log(`Spy console logs for ${this.#processType} ${this.#processId} process`);
  }

  log(...args: unknown[]): void {
    this.#writer?.write(LogLevel.LOG, this.#tag, ...args);
  }

  debug(...args: unknown[]): void {
    this.#writer?.write(LogLevel.DEBUG, this.#tag, ...args);
  }

  info(...args: unknown[]): void {
    this.#writer?.write(LogLevel.INFO, this.#tag, ...args);
  }

  warn(...args: unknown[]): void {
    this.#writer?.write(LogLevel.WARN, this.#tag, ...args);
  }

  error(...args: unknown[]): void {
    this.#writer?.write(LogLevel.ERROR, this.#tag, ...args);
  }

  getAssignableFunctions(): LogFunctions {
    return {
      log: this.log.bind(this),
      debug: this.debug.bind(this),
      info: this.info.bind(this),
      warn: this.warn.bind(this),
      error: this.error.bind(this),
    };
  }

  /** Writes a line from another process. An unknown level becomes "log". */
  printLog({ level, message, pidTag }: RelayedLine): void {
    const known = Object.values(LogLevel).find((one) => one === level) ?? LogLevel.LOG;
    this.#writer?.write(known, pidTag, message);
  }

  /**
   * Stops writing to a terminal or pipe that was closed, so that the error doesn't end the process. The file isn't
   * affected.
   */
  #guarded(write: LogWriter['console']['write']): LogWriter['console']['write'] {
    return (line, level) => {
      if (this.#consoleBroken) return;
      try {
        write(line, level);
      } catch (error) {
        if (!isGone(error)) throw error;
        this.#consoleBroken = true;
      }
    };
  }
}

function isGone(error: unknown): boolean {
  const { code } = error as { code?: string };
  return code === 'EIO' || code === 'EPIPE';
}
