import { afterEach, beforeEach, expect, test } from 'vitest';
import { ConsoleLogBridge, LogLevel, LogWriter } from '#common';

const own = { ...console };
afterEach(() => void Object.assign(console, own));

let toConsole: string[];
let toFile: string[];
let consoleError: Error | undefined;
let writer: LogWriter;

beforeEach(() => {
  toConsole = [];
  toFile = [];
  consoleError = undefined;
  const output = (lines: string[]) => ({
    minimumLevel: LogLevel.ERROR as LogLevel,
    lineFormat: '',
    maximumSize: 0,
    write: (line: string) => void lines.push(line.replace(/\d/g, '0')),
  });
  writer = new LogWriter(output(toConsole), output(toFile));
  const write = writer.console.write;
  writer.console.write = (line, level) => {
    if (consoleError) throw consoleError;
    write(line, level);
  };
});

test('log lines include time, level and process id, and debug lines go only to the console', () => {
  new ConsoleLogBridge(7, 'main').spyConsoleLogs(writer);
  console.info('visible=%s', true, { a: 'b' });
  console.debug('detail');
  expect(toFile).toEqual([
    '0000-00-00 00:00:00.000 [log] [0] Spy console logs for main 0 process',
    '0000-00-00 00:00:00.000 [info] [0] visible=true {"a":"b"}',
  ]);
  expect(toConsole.at(-1)).toBe('00:00:00.000 [debug] [0] detail');
});

test("a second log writer doesn't replace the first one", () => {
  const bridge = new ConsoleLogBridge(7, 'main');
  bridge.spyConsoleLogs(writer);
  bridge.spyConsoleLogs(new LogWriter({ minimumLevel: 'log', lineFormat: '', write: () => expect.unreachable() }));
  bridge.log('here');
  expect(toFile.at(-1)).toContain('here');
});

test('relayed log lines keep their process tag, and an unknown level becomes "log"', () => {
  const bridge = new ConsoleLogBridge(7, 'page');
  bridge.spyConsoleLogs(writer);
  bridge.printLog({ level: 'warn', message: 'one', pidTag: '[a/b]' });
  bridge.printLog({ level: 'shout', message: 'two', pidTag: '[a/b]' });
  expect(toFile.slice(-2)).toEqual([
    '0000-00-00 00:00:00.000 [warn] [a/b] one',
    '0000-00-00 00:00:00.000 [log] [a/b] two',
  ]);
});

test('a closed console stops its own output, but not the log file or the process', () => {
  new ConsoleLogBridge(7, 'main').spyConsoleLogs(writer);
  consoleError = Object.assign(new Error('write EPIPE'), { code: 'EPIPE' });
  console.log('lost');
  consoleError = undefined;
  console.log('kept');
  expect(toConsole).toHaveLength(1);
  expect(toFile.at(-1)).toContain('kept');
});
