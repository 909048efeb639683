import { type TimerZoomSize, timerPlugins } from '#platform/panel/plugins';
import { nativePlugins, type PanelProgram, type ZoomChoice } from '#webcommon/host/panel';

export const plugins = nativePlugins(timerPlugins);
const { FloatWindowHelper, IdentityAPI, Telemetry, Application } = plugins;

const MAX_PANEL_WINDOWS = 8;
/** Version of the panel's system on which only half as many windows can open. */
const SMALLER_OS_VERSION = '34';

const zoomWords: Readonly<Record<ZoomChoice, TimerZoomSize>> = {
  full: 'full screen',
  large: 'large',
  medium: 'medium',
  small: 'small',
  minimize: 'minimize',
};

/** Size of a minimised window in CSS pixels. It shows only a title bar. */
const TITLE_BAR = { height: '48', width: '240' };

/** Sizes of the floating window in CSS pixels. */
const limits = {
  defaultWidth: 240,
  defaultHeight: 280,
  minWidth: 240,
  minHeight: 280,
  maxWidth: 832,
  maxHeight: 872,
  timerBodyHeight: 240,
};

export const timerProgram: PanelProgram = {
  windows: FloatWindowHelper,
  identity: IdentityAPI,
  telemetry: Telemetry,
  maxReachedKey: 'maxWindowReached',
  loadingKey: 'isEditWindowLoading',
  zoomWords,
  addedEvent: 'Additional Timer Open',
  maxWindows: (osVersion) => (osVersion === SMALLER_OS_VERSION ? MAX_PANEL_WINDOWS / 2 : MAX_PANEL_WINDOWS),
  add: (windowId) => FloatWindowHelper.addFloatWindow({ windowId, maxWindowError: '' }),
  zoomOf: async (windowId) => {
    const { zoomSize } = await FloatWindowHelper.getZoomSize({ windowId });
    return (['full', 'large', 'medium', 'small'] as const).find((zoom) => zoomWords[zoom] === zoomSize);
  },
  setZoom: (windowId, zoom) => FloatWindowHelper.setZoomSize({ windowId, zoomSize: zoomWords[zoom] }),
  minimize: (windowId) => FloatWindowHelper.handleHideTimer({ windowId, ...TITLE_BAR }),
  restore: (windowId) => FloatWindowHelper.handleHideTimer({ windowId, height: '', width: '' }),
  noteFirstPage: (windowId) => FloatWindowHelper.notifyTimerFirstPageLoadCompletion({ windowId }),
  openEditor: (_, windowId) => FloatWindowHelper.openEditMode({ windowId }),
  closeEditor: (windowId) => FloatWindowHelper.exitEditMode({ windowId }),
  turnTo: (windowId, direction) => FloatWindowHelper.navigateWindow({ windowId, direction }),
  celebrate: (path) => FloatWindowHelper.showEndCelebrationPreview({ path }),
  stopCelebration: () => FloatWindowHelper.stopCelebrationAndPhrase(),
  exit: () => Application.exitApp(),
};

/** Tells the panel the window's minimum and maximum size. */
export function limitSize(windowId: string): Promise<unknown> {
  return FloatWindowHelper.changeWindowSize({ windowId, ...limits });
}
