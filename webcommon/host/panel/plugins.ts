import type { Rect } from '#common';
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

/** The plugins of the panel's program, as its table names them. */
export function nativePlugins<Table extends Readonly<Record<string, Plugin>>>(
  table: Table,
): { readonly [Name in keyof Table]: NativePlugin<Table[Name]> } {
  const plugins = Object.entries(table).map(([plugin, operations]) => {
    const calls = Object.keys(operations).map((operation) => [
      operation,
      async (given: object = {}) => bridge().call(plugin, operation, given),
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
