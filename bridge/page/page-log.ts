import { WindowEventChannel } from '#bridge';
import { ConsoleLogBridge, type LogFunctions, LogLevel, LogWriter } from '#common';
import type { PageHost } from '#platform/shell';

/**
 * The page's log: its own console, and the main log as the file. Pages may put the returned functions in place of
 * their console's; the main process's lines for this page are printed with both process ids.
 */
export function startPageLog(host: PageHost): LogFunctions {
  const own = pageConsole();
  const bridge = new ConsoleLogBridge(host.processId, 'page');
  bridge.spyConsoleLogs(
    new LogWriter(
      { minimumLevel: LogLevel.DEBUG, lineFormat: '', write: (line, level) => own[level](line) },
      { minimumLevel: LogLevel.INFO, lineFormat: '', maximumSize: 0, write: (line, level) => host.log(level, line) },
    ),
  );
  host.listen(WindowEventChannel.CONSOLE, (text) => {
    const { msg, data, pid } = JSON.parse(String(text));
    bridge.printLog({ level: msg, message: data, pidTag: `[${pid}/${host.processId}]` });
  });
  return bridge.getAssignableFunctions();
}

/** The page's console functions as they are now, before anything takes their place. */
function pageConsole(): LogFunctions {
  const { log, debug, info, warn, error } = console;
  return { log, debug, info, warn, error };
}
