import type { HostMessage, LocalizationMessage, LogLevel, SignInStatus, Size, ThirdPartyApp, Tool } from '#common';
import { sends } from './table.ts';

/** The channels on which pages receive window events. */
export const WindowEventChannel = {
  CONSOLE: 'console-channel',
  LOCALIZATION: 'localization-channel',
  MENU: 'menu-channel',
  WIDGET: 'widget-channel',
  SIGN_IN_STATUS: 'sign-in-status-channel',
  ZT_WINDOW: 'zt-window-channel',
  ANNOTATE: 'annotate-channel',
  GOVERNANCE: 'governance-channel',
} as const;
export type WindowEventChannel = (typeof WindowEventChannel)[keyof typeof WindowEventChannel];

/** The teacher's profile, as the menu shows it. */
export interface UserProfileData {
  userId?: string;
  displayName?: string;
  email?: string;
  preSignedUrl?: string;
}

/** A screen or window that can be shared. Images are data URLs. */
export interface CaptureSource {
  id: string;
  name: string;
  thumbnail: string;
  appIcon: string;
}

/** The result of saving a picture. Both are false if the teacher has cancelled. */
export interface SaveOutcome {
  saved: boolean;
  failed?: boolean;
}

/** The messages on the menu channel, with their data. */
export const menuEvents = {
  FEATURE_FLAG_CHANGED: ['feature-flag-changed', data<{ feature: string; enabled: boolean }>()],
  OPEN_MENU: ['open-menu', data()],
  OPEN_MENU_FOR_FOCUS_OR_RESTORE: ['open-menu-for-focus-or-restore', data<{ isFocus?: boolean }>()],
  CLOSE_MENU: [sends.CLOSE_MENU[0], data()],
  TOGGLE_MENU: ['toggle-menu', data()],
  ON_MENU_STATE_CHANGE: [sends.ON_MENU_STATE_CHANGE[0], data<{ isMenuOpen: boolean }>()],
  HIDE_MENU_AND_SHOW_ANNOTATE: ['hide-menu-and-show-annotate', data()],
  APP_INSTALL_STATUS: ['app-install-status', data<{ app: ThirdPartyApp; installed: boolean }>()],
  APP_LAUNCH: ['app-launch', data<{ app: Tool }>()],
  APP_VERSIONS: ['app-versions', data<Readonly<Record<string, string>>>()],
  HID_PANEL_STATUS: ['hid-panel-status', data<{ isConnected: boolean }>()],
  USER_PROFILE: ['user-profile', data<UserProfileData>()],
  ZT_SCREEN_PICKER_AVAILABLE_SOURCES: ['zt-screen-picker-available-sources', data<readonly CaptureSource[]>()],
  OPEN_ANNOTATE: [sends.OPEN_ANNOTATE[0], data()],
  SHOW_ANNOTATE_DRAWINGS: ['show-annotate-drawings', data()],
  CLOSE_ANNOTATE: [sends.CLOSE_ANNOTATE[0], data()],
  ANNOTATE_SCREEN_CAPTURE_READY: ['annotate-screen-capture-ready', data()],
  ANNOTATE_SCREEN_CAPTURE_TAKEN: ['annotate-screen-capture-taken', data<Size>()],
  ANNOTATE_SCREEN_CAPTURE_FINISHED: ['annotate-screen-capture-finished', data<string>()],
  ANNOTATE_SCREEN_CAPTURE_SAVE_FINISHED: ['annotate-screen-capture-saved', data<SaveOutcome>()],
  ANNOTATE_SCREEN_CAPTURE_PERMISSION_WINDOW_CLOSED: ['annotate-screen-capture-permission-window-closed', data()],
} as const;

export const governanceEvents = { FOCUS_STATE_CHANGED: ['focus-state-changed', data<object>()] } as const;

/** The data of every window event, by channel and message. */
interface EventData {
  [WindowEventChannel.MENU]: DataOf<typeof menuEvents>;
  [WindowEventChannel.GOVERNANCE]: DataOf<typeof governanceEvents>;
  /** The ids of the requested texts. An empty list requests the widgets' names. */
  [WindowEventChannel.LOCALIZATION]: { [LocalizationMessage.REQUEST]: readonly string[] };
  [WindowEventChannel.SIGN_IN_STATUS]: Record<SignInStatus, NoData>;
  [WindowEventChannel.CONSOLE]: Record<LogLevel, string>;
}
type EventChannel = keyof EventData;

/** A window event, as the main process sends it. */
export type SentEvent = {
  [Channel in EventChannel]: {
    [Message in keyof EventData[Channel]]: EventData[Channel][Message] extends NoData
      ? [channel: Channel, msg: Message]
      : [channel: Channel, msg: Message, data: EventData[Channel][Message]];
  }[keyof EventData[Channel]];
}[EventChannel];

/** A window event, as a page receives it. */
export type WindowEvent<Channel extends EventChannel = EventChannel> = {
  [Name in Channel]: {
    [Message in keyof EventData[Name]]: { msg: Message; data: EventData[Name][Message]; pid?: number };
  }[keyof EventData[Name]];
}[Channel];

export const whiteboardMessages = {
  ZT_WHITEBOARD_CLOSE: ['zt-whiteboard-close'],
  ZT_FULLSCREEN_STATUS_CHANGED: ['zt-fullscreen-status-changed'],
} as const;
type Closing = (typeof whiteboardMessages.ZT_WHITEBOARD_CLOSE)[0];
type Resizing = (typeof whiteboardMessages.ZT_FULLSCREEN_STATUS_CHANGED)[0];

/**
 * Messages to the remote whiteboard: to save before its window closes, or that its window has entered or left full
 * screen.
 */
export type WhiteboardRecord =
  | { message: Closing; type: string; closeReason: string }
  | { message: Resizing; type: Resizing; isFullscreen: boolean };

/** Messages from the widget hub. */
export const hubMessages = {
  PRESENTER_MESSAGE_FROM_MAIN: ['presenter-message-from-main', data<{ message: unknown }>()],
  WIDGET_MESSAGE_FROM_MAIN: ['widget-message-from-main', data<{ message: unknown }>()],
  /** The widget's current instance record. */
  WIDGET_CONFIG_UPDATED: ['widget-config-updated', data<object>()],
} as const;

/** The payload of each channel to a page. */
export type PageMessages = { [Channel in EventChannel]: JsonText<WindowEvent<Channel>> } & {
  [WindowEventChannel.ZT_WINDOW]: JsonText<WhiteboardRecord>;
  /** For the Spinner and the Timer. */
  [WindowEventChannel.WIDGET]: HostMessage;
} & DataOf<typeof hubMessages>;

declare const held: unique symbol;

/** JSON text whose type says what it contains. */
export type JsonText<Value> = string & { readonly [held]: Value };

export function toText<Value>(value: Value): JsonText<Value> {
  return JSON.stringify(value) as JsonText<Value>;
}

export function fromText<Value>(text: JsonText<Value>): Value {
  return JSON.parse(text);
}

type NoData = Readonly<Record<string, never>>;
type Data<Type> = { readonly [held]?: Type };
type DataOf<Table extends Record<string, readonly [string, Data<unknown>]>> = {
  [Row in Table[keyof Table] as Row[0]]: Row[1] extends Data<infer Type> ? Type : never;
};

function data<Type = NoData>(): Data<Type> {
  return {};
}
