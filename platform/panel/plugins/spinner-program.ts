import { type Nothing, operation } from './operation.ts';
import {
  applicationOperations,
  type Direction,
  identityOperations,
  telemetryOperations,
  type WindowId,
  windowOperations,
} from './window-plugin.ts';

export type SpinnerZoomSize = 'FULL SCREEN' | 'LARGE' | 'MEDIUM' | 'SMALL' | 'MINIMIZE';

export interface SpinnerInstanceData extends WindowId {
  /** Name of the list on the wheel. */
  name: string;
  status: 'SPINNING' | 'IDLE';
  minimized: boolean;
}

/** The plugins of the panel's program for the Spinner. That program defines their names. */
export const spinnerPlugins = {
  FloatWindowHelper: {
    ...windowOperations,
    addFloatWindow: operation<WindowId, { maxWindowsReached?: boolean }>(),
    getZoomSize: operation<WindowId, { zoomSize?: SpinnerZoomSize }>(),
    setZoomSize: operation<WindowId & { zoomSize: SpinnerZoomSize }>(),
    enterFullScreen: operation<WindowId>(),
    minimizeWindow: operation<WindowId>(),
    notifySpinnerFirstPageLoadCompletion: operation<WindowId>(),
    openEditWindow: operation<WindowId & { editWindowId: string; windowType: 'list' | 'Settings' }>(),
    /** Fails if there is no such window. */
    exitEditWindow: operation<{ editWindowId: string }>(),
    enableTouchAndMove: operation<WindowId & { enable: boolean }>(),
    navigate: operation<WindowId & { direction: Direction }>(),
    playSpinningTickSound: operation<{ durationInMills: number }>(),
    showEndCelebration: operation<{ path: string; isPreview: boolean }>(),
    /** The entries are a single list, or a list of rows. */
    importCSVFile: operation<
      Nothing,
      { invalidFileSelection?: boolean; fileName?: string; entries?: (string | string[])[] }
    >(),
    downloadSampleCSV: operation<WindowId & { path: string; successMessage: string; failureMessage: string }>(),
  },
  IdentityAPI: identityOperations,
  VoiceAssistantHelper: {
    getVoiceAssistantJSONData: operation<Nothing, { voiceAssistantJSONString: string }>(),
    insertSpinnerData: operation<Omit<SpinnerInstanceData, 'minimized'>>(),
    updateSpinnerData: operation<Partial<SpinnerInstanceData> & WindowId>(),
  },
  Telemetry: telemetryOperations,
  Application: applicationOperations,
};
export type SpinnerPlugins = typeof spinnerPlugins;
