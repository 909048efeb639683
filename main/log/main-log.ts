import { join } from 'node:path';
import { ConsoleLogBridge, LogLevel, LogWriter } from '#common';
import { logUncaughtErrors } from '#common/node';
import { shell } from '#platform/shell';
import { FileOutput } from './file-output.ts';

/** Sends the main process's console to the suite's log: the terminal, and a file that the pages write to as well. */
export function startMainLog(): void {
  const streams = { out: process.stdout, error: process.stderr };
  // A closed terminal causes an `error` event, which would end the process if there were no listener.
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
  logUncaughtErrors();
  // Pages format their lines themselves, with their own process's tag.
  shell().windows.on('console', (_page, _level, line) => file.write(line));
}

function dropLine(): void {}
