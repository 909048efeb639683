import { type Rect, withTimeout } from '#common';
import type { Called, PanelEvent, Plugin, PluginBridge } from '#platform/panel/plugins';

declare global {
  interface Window {
    /** Only the panel's web view has it. */
    pluginBridge?: PluginBridge;
  }
}

/** A plugin that the page can call and hear. */
export type NativePlugin<One extends Plugin> = Called<One> & { readonly on: Listen };

/** Answers how to stop listening. */
export type Listen = (event: PanelEvent, heard: (record: EventRecord) => void) => () => void;

/** What comes with an event, as far as it has something to say. */
export interface EventRecord extends Partial<Rect> {
  json?: string;
}

/** A plugin that never answers must not hold up a lesson. */
const LONGEST_ANSWER = 5000;
/** These answer when the teacher has. */
const waitingForTeacher: readonly string[] = [
  'importCSVFile',
  'downloadSampleCSV',
  'toSignOutPage',
  'toAccountInfoPage',
];

/** The plugins of the panel's program, as its table names them. */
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
          : withTimeout(answer, LONGEST_ANSWER, `The panel does not answer ${plugin}.${operation}`);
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
