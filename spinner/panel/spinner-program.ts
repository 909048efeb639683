import { type SpinnerZoomSize, spinnerPlugins } from '#platform/panel/plugins';
import { nativePlugins, type PanelProgram, type Zoom } from '#webcommon/host/panel';

export const plugins = nativePlugins(spinnerPlugins);
const { FloatWindowHelper, IdentityAPI, Application } = plugins;

/** The panel's program for the Spinner has room for so many windows. */
export const MAX_PANEL_WINDOWS = 4;

/** How stored settings and the panel's program name the sizes. */
export const zoomSizes: Readonly<Record<Zoom, SpinnerZoomSize>> = {
  full: 'FULL SCREEN',
  large: 'LARGE',
  medium: 'MEDIUM',
  small: 'SMALL',
};

export const spinnerProgram: PanelProgram = {
  windows: FloatWindowHelper,
  identity: IdentityAPI,
  maxReachedKey: 'isMaxWindowReached',
  maxWindows: () => MAX_PANEL_WINDOWS,
  add: (windowId) => FloatWindowHelper.addFloatWindow({ windowId }),
  zoomOf: async (windowId) => {
    const { zoomSize } = await FloatWindowHelper.getZoomSize({ windowId });
    return (Object.keys(zoomSizes) as Zoom[]).find((zoom) => zoomSizes[zoom] === zoomSize);
  },
  setZoom: (windowId, zoom) =>
    zoom === 'full'
      ? FloatWindowHelper.enterFullScreen({ windowId })
      : FloatWindowHelper.setZoomSize({ windowId, zoomSize: zoomSizes[zoom] }),
  minimize: (windowId) => FloatWindowHelper.minimizeWindow({ windowId }),
  noteFirstPage: (windowId) => FloatWindowHelper.notifySpinnerFirstPageLoadCompletion({ windowId }),
  openEditor: (windowId, editWindowId, editor) =>
    FloatWindowHelper.openEditWindow({ windowId, editWindowId, windowType: editor === 'list' ? 'list' : 'Settings' }),
  closeEditor: (editWindowId) => FloatWindowHelper.exitEditWindow({ editWindowId }),
  turnTo: (windowId, direction) => FloatWindowHelper.navigate({ windowId, direction }),
  celebrate: (path) => FloatWindowHelper.showEndCelebration({ path, isPreview: true }),
  exit: () => Application.exitApp(),
};
