import { type Nothing, operation } from './operation.ts';

/** A floating window: "1" to "1000", or "E" and such a number for the editor of that window. */
export interface WindowId {
  windowId: string;
}

export interface SoundPlace extends WindowId {
  path: string;
  loop: boolean;
}

/** A message from one window to another. */
export interface Sent {
  sourceWindowId: string;
  destinationWindowId: string;
  json: string;
}

/** Operations on windows, which the programs of all apps have. */
export const windowOperations = {
  getWindowID: operation<Nothing, WindowId>(),
  getAndroidVersion: operation<Nothing, { osVersion: string }>(),
  getAllWindowIDs: operation<Nothing, { ids: string[] }>(),
  closeFloatWindow: operation<WindowId>(),
  sendDataChangeEvent: operation<Sent>(),
  subscribeDataChangeEvent: operation<WindowId>(),
  unsubscribeDataChangeEvent: operation<WindowId>(),
  subscribeFullScreenEvent: operation<WindowId>(),
  subscribeEditCloseEvent: operation<WindowId>(),
  unSubscribeEditCloseEvent: operation<WindowId>(),
  subscribeOutsideClickEvent: operation<WindowId>(),
  unSubscribeOutsideClickEvent: operation<WindowId>(),
  subscribeSizeChangeEvent: operation<WindowId>(),
  playSound: operation<SoundPlace>(),
  stopSound: operation<WindowId>(),
};

/** The panel's account service, which stores the preferences of each app for each teacher. */
export const identityOperations = {
  isIDPSupported: operation<Nothing, { isIDPSupported?: boolean }>(),
  /** The settings as JSON text; empty or missing when there are none. */
  getPreference: operation<Nothing, { json?: string | object }>(),
  updatePreference: operation<{ json: string }, { json?: string | object }>(),
  getTargetDevice: operation<Nothing, { targetDevice?: string }>(),
  getUserPreference: operation<Nothing, { json?: string | { AVATAR_NAME?: string; AVATAR_URL?: string } }>(),
  toSignOutPage: operation(),
  toAccountInfoPage: operation(),
};

/** The panel's usage statistics. An event's properties are in the same record as its name. */
export const telemetryOperations = {
  initialize: operation<{ token?: string; appName?: string }>(),
  track: operation<{ eventName: string; [property: string]: unknown }>(),
};

export const applicationOperations = { exitApp: operation() };

/** Names of the events that plugins send to pages. */
export const panelEvents = {
  dataChange: 'DATA_CHANGE_EVENT_LISTENER',
  fullScreenEnter: 'FULL_SCREEN_ENTER_EVENT_LISTENER',
  fullScreenAddWindow: 'FULL_SCREEN_ADD_WINDOW_EVENT_LISTENER',
  fullScreenExit: 'FULL_SCREEN_EXIT_EVENT_LISTENER',
  fullScreenSlotMinimize: 'FULL_SCREEN_SLOT_MINIMIZE_EVENT_LISTENER',
  editClose: 'EDIT_CLOSE_EVENT_LISTENER',
  outsideClick: 'OUTSIDE_CLICK_EVENT_LISTENER',
  sizeChange: 'SIZE_CHANGE_EVENT_LISTENER',
  focusChange: 'FOCUS_CHANGE_EVENT_LISTENER',
  signIn: 'IDP_LOGIN_EVENT',
} as const;
export type PanelEvent = (typeof panelEvents)[keyof typeof panelEvents];

export type Direction = 'RIGHT' | 'LEFT' | 'TOP' | 'BOTTOM';
