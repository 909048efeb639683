import { callOperations, type Deskhost, listenOperations, sendOperations } from '#bridge';
import type { LogFunctions } from '#common';
import type { PageHost } from '#platform/shell';

/** Creates the desktop bridge from the channel tables, so that no channel is named here. */
export function createDeskhost(host: PageHost, logUtil: LogFunctions): Deskhost {
  const sends = mapValues(
    sendOperations,
    (channel) =>
      (...args: unknown[]) =>
        host.send(channel, ...args),
  );
  const calls = mapValues(
    callOperations,
    (channel) =>
      (...args: unknown[]) =>
        host.call(channel, ...args),
  );
  const listens = mapValues(
    listenOperations,
    (channel) => (callback: (payload: unknown) => void) => listenTo(host, channel, callback),
  );
  return {
    ...sends,
    ...calls,
    ...listens,
    logUtil,
    getProcessArguments: () => host.args.slice(1),
    trackTelemetryEvent: () => console.error('trackTelemetryEvent is deprecated, use telemetry.track instead'),
  } as unknown as Deskhost;
}

function listenTo(host: PageHost, channel: string, callback: (payload: unknown) => void): () => void {
  console.log(`add listener for ${channel}`);
  const remove = host.listen(channel, callback);
  return () => {
    console.log(`remove listener for ${channel}`);
    remove();
  };
}

function mapValues<Names extends string, Value, Result>(
  record: Readonly<Record<Names, Value>>,
  change: (value: Value) => Result,
): Record<Names, Result> {
  return Object.fromEntries(Object.entries<Value>(record).map(([name, value]) => [name, change(value)])) as Record<
    Names,
    Result
  >;
}
