import { governanceEvents, hubMessages, menuEvents, WindowEventChannel, whiteboardMessages } from './page-messages.ts';
import { calls, hubSends, inkCalls, otherSends, sends } from './table.ts';

/** The names of the channels between pages and the main process, and of the events that are sent back. */
export const IpcChannel = {
  ...names(sends),
  ...names(calls),
  ...names(menuEvents),
  ...names(governanceEvents),
  ...names(whiteboardMessages),
  // Not used, but reserved: no other message may have these names.
  SAVE_ZT_WHITEBOARD_FILE_COMPLETE: 'save-zt-whiteboard-file-complete',
  ZT_SLOW_NETWORK_WARNING: 'zt-slow-network-warning',
} as const;
export type IpcChannel = (typeof IpcChannel)[keyof typeof IpcChannel];

/** The widget hub's own channels. */
export const WidgetIpcChannel = {
  ...names(hubSends),
  ...names(hubMessages),
  WIDGET_CHANNEL: WindowEventChannel.WIDGET,
} as const;
export type WidgetIpcChannel = (typeof WidgetIpcChannel)[keyof typeof WidgetIpcChannel];

export const InkNativeChannel = names(inkCalls);
export const TELEMETRY_CHANNEL = otherSends.TELEMETRY[0];

function names<Table extends Readonly<Record<string, readonly [string, ...unknown[]]>>>(
  table: Table,
): { readonly [Member in keyof Table]: Table[Member][0] } {
  return Object.fromEntries(Object.entries(table).map(([member, [name]]) => [member, name])) as {
    [Member in keyof Table]: Table[Member][0];
  };
}
