import { WindowEventChannel } from '#bridge';
import { ConsoleLogBridge, type LogFunctions, LogLevel, LogWriter } from '#common';
import type { PageHost } from '#platform/shell';

/**
 * Sends the page's log to its own console and to the main log. Pages may replace their console's functions with the
 * returned ones. Lines from the main process for this page are printed with both process ids.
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

/** The page's original console functions, saved before they are replaced. */
function pageConsole(): LogFunctions {
  const { log, debug, info, warn, error } = console;
  return { log, debug, info, warn, error };
}
