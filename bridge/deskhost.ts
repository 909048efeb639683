import type { LogFunctions, Remover } from '#common';
import { IpcChannel, WindowEventChannel } from './channel-names.ts';
import type { Answer, Call, Carried, Send } from './table.ts';

/** The operations of the desktop bridge that send a one-way message, by the channel that each uses. */
export const sendOperations = {
  onReadyToShow: IpcChannel.READY_TO_SHOW,
  ztOfflineTryAgain: IpcChannel.ZT_OFFLINE_TRY_AGAIN,
  ztSourceItemClick: IpcChannel.ZT_SCREEN_PICKER_SOURCE_SELECTED,
  ztScreenPickerClose: IpcChannel.ZT_SCREEN_PICKER_CLOSE,
  featureFlagInterfaceReady: IpcChannel.FEATURE_FLAG_INTERFACE_READY,
  messageInterfaceReady: IpcChannel.MESSAGE_INTERFACE_READY,
  enableEvents: IpcChannel.ENABLE_EVENTS,
  disableEvents: IpcChannel.DISABLE_EVENTS,
  closeMenu: IpcChannel.CLOSE_MENU,
  minimize: IpcChannel.MINIMIZE,
  openAboutWindow: IpcChannel.OPEN_ABOUT_WINDOW,
  openExternalLink: IpcChannel.OPEN_EXTERNAL_LINK,
  openProfileLink: IpcChannel.OPEN_PROFILE_LINK,
  togglePanelSettings: IpcChannel.TOGGLE_PANEL_SETTINGS,
  signin: IpcChannel.SIGNIN,
  quit: IpcChannel.QUIT_APP,
  onMenuStateChange: IpcChannel.ON_MENU_STATE_CHANGE,
  menuCloseAnimationComplete: IpcChannel.MENU_CLOSE_ANIMATION_COMPLETE,
  setWidgetFocusPending: IpcChannel.SET_WIDGET_FOCUS_PENDING,
  onAnnotateStateChange: IpcChannel.ON_ANNOTATE_STATE_CHANGE,
  localizationData: 'localization-response',
  openNewWidget: IpcChannel.OPEN_NEW_WIDGET,
  openEngagementWidget: IpcChannel.OPEN_ENGAGEMENT_WIDGET,
  getWidgetMessages: IpcChannel.GET_WIDGET_MESSAGES,
  getWidgetWindowIds: IpcChannel.GET_WIDGET_WINDOW_IDS,
  updateSpinnerSecureStorage: IpcChannel.UPDATE_SPINNER_SECURE_STORAGE,
  setEnvironment: IpcChannel.SET_ENVIRONMENT,
  setWindowEventHandlingState: IpcChannel.SET_WINDOW_EVENT_HANDLING_STATE,
  closeAnnotate: IpcChannel.CLOSE_ANNOTATE,
  closeMiniBar: IpcChannel.CLOSE_MINI_BAR,
  openAnnotate: IpcChannel.OPEN_ANNOTATE,
  openAnnotateMiniBar: IpcChannel.OPEN_ANNOTATE_MINI_BAR,
  ensureScreenRecordingPermission: IpcChannel.ANNOTATE_ENSURE_SCREEN_RECORDING_PERMISSION,
  startAnnotateScreenCapture: IpcChannel.ANNOTATE_SCREEN_CAPTURE_START,
  annotateScreenCaptureFinished: IpcChannel.ANNOTATE_SCREEN_CAPTURE_CROP_FINISHED,
  allowWhiteboardWindowClose: IpcChannel.ZT_WHITEBOARD_ALLOW_PROCEED,
  whiteboardCloseReceived: IpcChannel.ZT_WHITEBOARD_SAVE_NOTIFICATION_RECEIVED,
  toggleFullscreen: IpcChannel.ZT_TOGGLE_FULLSCREEN,
  openZTExternalLink: IpcChannel.OPEN_ZT_EXTERNAL_LINK,
} as const satisfies Record<string, Send>;

/** The operations that ask the main process and promise its answer. */
export const callOperations = {
  secureStorageAction: IpcChannel.SECURE_STORAGE_ACTION,
  getSignInStatus: IpcChannel.GET_SIGN_IN_STATUS,
  getEnvironment: IpcChannel.GET_ENVIRONMENT,
  getNetworkStatus: IpcChannel.GET_NETWORK_STATUS,
  getProcessPlatform: IpcChannel.GET_PROCESS_PLATFORM,
  isAppInstalled: IpcChannel.IS_APP_INSTALLED,
  getWidgetConfig: IpcChannel.GET_WIDGET_CONFIG,
  updatePanelAppPerferenceToServer: IpcChannel.UPDATE_PANEL_APP_PREFERENCE,
  getPanelAppPreferenceFromServer: IpcChannel.GET_PANEL_APP_PREFERENCE,
  registerInterest: IpcChannel.REGISTER_INTEREST,
  openScreenCapturePermissionWindow: IpcChannel.ANNOTATE_OPEN_SCREEN_CAPTURE_PERMISSION_WINDOW,
  annotateScreenCaptureCopyToClipboard: IpcChannel.ANNOTATE_SCREEN_CAPTURE_COPY_TO_CLIPBOARD,
  saveWhiteboardFile: IpcChannel.SAVE_ZT_WHITEBOARD_FILE,
  readWhiteboardFile: IpcChannel.READ_ZT_WHITEBOARD_FILE,
  deleteWhiteboardFile: IpcChannel.DELETE_ZT_WHITEBOARD_FILE,
  saveProjectCode: IpcChannel.SAVE_ZT_PROJECT_CODE,
  readProjectCode: IpcChannel.READ_ZT_PROJECT_CODE,
  deleteProjectCode: IpcChannel.DELETE_ZT_PROJECT_CODE,
  getFullscreenStatus: IpcChannel.GET_FULLSCREEN_STATUS,
} as const satisfies Record<string, Call>;

/** The operations that listen to window events; each returns the listener's remover. */
export const listenOperations = {
  useMenuListener: WindowEventChannel.MENU,
  useLocalizationListener: WindowEventChannel.LOCALIZATION,
  useWidgetListener: WindowEventChannel.WIDGET,
  useSignInStatusListener: WindowEventChannel.SIGN_IN_STATUS,
  useWhiteboardCloseListener: WindowEventChannel.ZT_WINDOW,
} as const satisfies Record<string, WindowEventChannel>;

type Sends = {
  [Name in keyof typeof sendOperations]: (...args: Carried<(typeof sendOperations)[Name]>) => void;
};

type Calls = {
  [Name in keyof typeof callOperations]: (
    ...args: Carried<(typeof callOperations)[Name]>
  ) => Promise<Answer<(typeof callOperations)[Name]>>;
};

/** Window events come as JSON text, but for the Spinner's and Timer's records. */
type Listens = {
  [Name in keyof typeof listenOperations]: (
    callback: (payload: Name extends 'useWidgetListener' ? unknown : string) => void,
  ) => Remover;
};

/** The desktop bridge on a page's window. */
export interface Deskhost extends Sends, Calls, Listens {
  logUtil: LogFunctions;
  /** The arguments of the page's process without the program. */
  getProcessArguments(): readonly string[];
  trackTelemetryEvent(...args: unknown[]): void;
}
