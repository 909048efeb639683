import type { LogFunctions, Remover } from '#common';
import { type PageMessages, WindowEventChannel } from './page-messages.ts';
import { type Answer, type Call, type Carried, calls, otherSends, type Row, type Send, sends } from './table.ts';

/** Operations that listen to window events. Each returns a function that removes the listener. */
export const listenOperations = {
  useMenuListener: WindowEventChannel.MENU,
  useLocalizationListener: WindowEventChannel.LOCALIZATION,
  useWidgetListener: WindowEventChannel.WIDGET,
  useSignInStatusListener: WindowEventChannel.SIGN_IN_STATUS,
  useWhiteboardCloseListener: WindowEventChannel.ZT_WINDOW,
} as const;

/** Operations that send a one-way message, with the channel for each. */
export const sendOperations = operations({ ...sends, ...otherSends });

/** Operations that ask the main process and return a promise of its answer. */
export const callOperations = operations(calls);

type Sends = {
  [Name in keyof typeof sendOperations]: (...args: Carried<(typeof sendOperations)[Name] & Send>) => void;
};

type Calls = {
  [Name in keyof typeof callOperations]: (
    ...args: Carried<(typeof callOperations)[Name] & Call>
  ) => Promise<Answer<(typeof callOperations)[Name] & Call>>;
};

/** A listener gets the payload of its channel. */
export type Listens = {
  [Name in keyof typeof listenOperations]: (
    callback: (payload: PageMessages[(typeof listenOperations)[Name]]) => void,
  ) => Remover;
};

/** The desktop bridge, which is available on a page's window. */
export interface Deskhost extends Sends, Calls, Listens {
  logUtil: LogFunctions;
  /** The arguments of the page's process, without the program's path. */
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
