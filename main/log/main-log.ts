import { join } from 'node:path';
import { ConsoleLogBridge, LogLevel, LogWriter } from '#common';
import { shell } from '#platform/shell';
import { FileOutput } from './file-output.ts';

/** Leads the main process's console into the suite's log: the terminal, and a file that the pages write to as well. */
export function startMainLog(): void {
  const streams = { out: process.stdout, error: process.stderr };
  // A terminal that has gone away tells so by an event, which ends the process when nobody listens.
  for (const stream of Object.values(streams)) stream.off('error', dropLine).on('error', dropLine);
  const file = new FileOutput(join(shell().application.folder('logs'), 'main.log'));
  const writer = new LogWriter(
    {
      minimumLevel: LogLevel.DEBUG,
      lineFormat: '',
      write: (line, level) => streams[level === LogLevel.ERROR ? 'error' : 'out'].write(`${line}\n`),
    },
    file,
  );
  new ConsoleLogBridge(process.pid, 'main').spyConsoleLogs(writer);
  // Node.js would end the suite for it, in the middle of a lesson.
  process.off('uncaughtException', logFailure).on('uncaughtException', logFailure);
  // Pages write their lines in the same form, each with its own process's tag.
  shell().windows.on('console', (_page, _level, line) => file.write(line));
}

function dropLine(): void {}

/** Also for a rejected promise that nobody awaits. */
function logFailure(error: unknown): void {
  console.error('Something failed where nobody expected it:', error);
}
