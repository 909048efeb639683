import { type Rect, withTimeout } from '#common';
import type { Called, PanelEvent, Plugin, PluginBridge } from '#platform/panel/plugins';

declare global {
  interface Window {
    /** Exists only in the panel's web view. */
    pluginBridge?: PluginBridge;
  }
}

/** A plugin with its operations and events. */
export type NativePlugin<One extends Plugin> = Called<One> & { readonly on: Listen };

/** Returns a function that stops listening. */
export type Listen = (event: PanelEvent, heard: (record: EventRecord) => void) => () => void;

/** Data of an event, as far as it has any. */
interface EventRecord extends Partial<Rect> {
  json?: string;
}

/** Timeout for calls to a plugin, so that one that never responds doesn't block the app. */
const ANSWER_TIMEOUT = 5000;
/** These wait for the teacher, so they have no timeout. */
const waitingForTeacher: readonly string[] = [
  'importCSVFile',
  'downloadSampleCSV',
  'toSignOutPage',
  'toAccountInfoPage',
];

/** The plugins of the panel's program, as defined in a table. */
export function nativePlugins<Table extends Readonly<Record<string, Plugin>>>(
  table: Table,
): { readonly [Name in keyof Table]: NativePlugin<Table[Name]> } {
  const plugins = Object.entries(table).map(([plugin, operations]) => {
    const calls = Object.keys(operations).map((operation) => [
      operation,
      async (given: object = {}) => {
        const answer = bridge().call(plugin, operation, given);
        return waitingForTeacher.includes(operation)
          ? answer
          : withTimeout(answer, ANSWER_TIMEOUT, `The panel does not answer ${plugin}.${operation}`);
      },
    ]);
    return [plugin, { ...Object.fromEntries(calls), on: listenTo(plugin) }];
  });
  return Object.fromEntries(plugins);
}

function listenTo(plugin: string): Listen {
  return (event, heard) => {
    const listening = bridge().listen(plugin, event, heard);
    listening.catch((error) => console.error(`The panel's ${event} can't be heard`, error));
    return () => void listening.then((handle) => handle.remove()).catch(() => {});
  };
}

function bridge(): PluginBridge {
  if (!window.pluginBridge) throw new Error('The web view has no plugins');
  return window.pluginBridge;
}
