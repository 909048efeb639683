import { type SpinnerZoomSize, spinnerPlugins } from '#platform/panel/plugins';
import { nativePlugins, type PanelProgram, type ZoomChoice } from '#webcommon/host/panel';

export const plugins = nativePlugins(spinnerPlugins);
const { FloatWindowHelper, IdentityAPI, Telemetry, Application } = plugins;

/** Maximum number of Spinner windows in the panel's program. */
export const MAX_PANEL_WINDOWS = 4;

const zoomWords: Readonly<Record<ZoomChoice, SpinnerZoomSize>> = {
  full: 'FULL SCREEN',
  large: 'LARGE',
  medium: 'MEDIUM',
  small: 'SMALL',
  minimize: 'MINIMIZE',
};

export const spinnerProgram: PanelProgram = {
  windows: FloatWindowHelper,
  identity: IdentityAPI,
  telemetry: Telemetry,
  maxReachedKey: 'isMaxWindowReached',
  zoomWords,
  addedEvent: 'Additional Spinner Opened',
  maxWindows: () => MAX_PANEL_WINDOWS,
  add: (windowId) => FloatWindowHelper.addFloatWindow({ windowId }),
  zoomOf: async (windowId) => {
    const { zoomSize } = await FloatWindowHelper.getZoomSize({ windowId });
    return (['full', 'large', 'medium', 'small'] as const).find((zoom) => zoomWords[zoom] === zoomSize);
  },
  setZoom: (windowId, zoom) =>
    zoom === 'full'
      ? FloatWindowHelper.enterFullScreen({ windowId })
      : FloatWindowHelper.setZoomSize({ windowId, zoomSize: zoomWords[zoom] }),
  minimize: (windowId) => FloatWindowHelper.minimizeWindow({ windowId }),
  noteFirstPage: (windowId) => FloatWindowHelper.notifySpinnerFirstPageLoadCompletion({ windowId }),
  openEditor: (windowId, editWindowId, editor) =>
    FloatWindowHelper.openEditWindow({ windowId, editWindowId, windowType: editor === 'list' ? 'list' : 'Settings' }),
  closeEditor: (editWindowId) => FloatWindowHelper.exitEditWindow({ editWindowId }),
  turnTo: (windowId, direction) => FloatWindowHelper.navigate({ windowId, direction }),
  celebrate: (path) => FloatWindowHelper.showEndCelebration({ path, isPreview: true }),
  exit: () => Application.exitApp(),
};
