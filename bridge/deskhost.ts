import type { LogFunctions, Remover } from '#common';
import { type PageMessages, WindowEventChannel } from './page-messages.ts';
import { type Answer, type Call, type Carried, calls, otherSends, type Row, type Send, sends } from './table.ts';

/** The operations that listen to window events; each returns the listener's remover. */
export const listenOperations = {
  useMenuListener: WindowEventChannel.MENU,
  useLocalizationListener: WindowEventChannel.LOCALIZATION,
  useWidgetListener: WindowEventChannel.WIDGET,
  useSignInStatusListener: WindowEventChannel.SIGN_IN_STATUS,
  useWhiteboardCloseListener: WindowEventChannel.ZT_WINDOW,
} as const;

/** The operations that send a one-way message, by name, with the channel that each uses. */
export const sendOperations = operations({ ...sends, ...otherSends });

/** The operations that ask the main process and promise its answer. */
export const callOperations = operations(calls);

type Sends = {
  [Name in keyof typeof sendOperations]: (...args: Carried<(typeof sendOperations)[Name] & Send>) => void;
};

type Calls = {
  [Name in keyof typeof callOperations]: (
    ...args: Carried<(typeof callOperations)[Name] & Call>
  ) => Promise<Answer<(typeof callOperations)[Name] & Call>>;
};

/** Each listener gets what its channel carries. */
export type Listens = {
  [Name in keyof typeof listenOperations]: (
    callback: (payload: PageMessages[(typeof listenOperations)[Name]]) => void,
  ) => Remover;
};

/** The desktop bridge on a page's window. */
export interface Deskhost extends Sends, Calls, Listens {
  logUtil: LogFunctions;
  /** The arguments of the page's process without the program. */
  getProcessArguments(): readonly string[];
  trackTelemetryEvent(...args: unknown[]): void;
}

type Operations<Table extends Readonly<Record<string, Row>>> = {
  readonly [Member in keyof Table as Table[Member][1] & string]: Table[Member][0];
};

function operations<Table extends Readonly<Record<string, Row>>>(table: Table): Operations<Table> {
  const used = Object.values(table).flatMap(([channel, operation]) => (operation ? [[operation, channel]] : []));
  return Object.fromEntries(used) as Operations<Table>;
}
