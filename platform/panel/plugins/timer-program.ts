import { type Nothing, operation } from './operation.ts';
import {
  applicationOperations,
  type Direction,
  identityOperations,
  telemetryOperations,
  type WindowId,
  windowOperations,
} from './window-plugin.ts';

export type TimerZoomSize = 'full screen' | 'large' | 'medium' | 'small' | 'minimize';

export interface TimerInstanceData extends WindowId {
  timerType: string;
  initialValueInSeconds: number;
  /** The remaining time when the countdown was last started or paused. */
  remainingTimeInSeconds: number;
  status: 'RUNNING' | 'PAUSED' | '';
  minimized: boolean;
}

/** Sizes in CSS pixels. */
export interface WindowLimits extends WindowId {
  defaultWidth: number;
  defaultHeight: number;
  minWidth: number;
  minHeight: number;
  maxWidth: number;
  maxHeight: number;
  timerBodyHeight: number;
}

/** The plugins of the panel's program for the Timer. That program defines their names. */
export const timerPlugins = {
  FloatWindowHelper: {
    ...windowOperations,
    getWindowsCount: operation<Nothing, { windowCount: string | number }>(),
    addFloatWindow: operation<WindowId & { maxWindowError: string }, { maxWindowsReached?: boolean }>(),
    getZoomSize: operation<WindowId, { zoomSize?: TimerZoomSize }>(),
    setZoomSize: operation<WindowId & { zoomSize: TimerZoomSize }>(),
    /** Reduces the window to a bar of this size. Empty texts restore it. */
    handleHideTimer: operation<WindowId & { height: string; width: string }>(),
    changeWindowSize: operation<WindowLimits>(),
    notifyTimerFirstPageLoadCompletion: operation<WindowId>(),
    openEditMode: operation<WindowId>(),
    /** Fails if there is no such window. */
    exitEditMode: operation<WindowId>(),
    unSubscribeResizeEvent: operation<WindowId>(),
    subscribeFocusChangeEvent: operation<WindowId>(),
    unSubscribeFocusChangeEvent: operation<WindowId>(),
    navigateWindow: operation<WindowId & { direction: Direction }>(),
    showEndCelebrationAndPhrase: operation<{ message: string; path: string }>(),
    stopCelebrationAndPhrase: operation(),
    showEndCelebrationPreview: operation<{ path: string }>(),
    showEndPhrasePreview: operation<{ message: string }>(),
  },
  IdentityAPI: {
    ...identityOperations,
    isUserLoggedIn: operation<{ value: string }, { json?: string | object }>(),
  },
  VoiceAssistantHelper: {
    getVoiceAssistantJSONData: operation<Nothing, { voiceAssistantJSONString: string }>(),
    insertTimerData: operation<Omit<TimerInstanceData, 'minimized'>>(),
    updateTimerData: operation<Partial<TimerInstanceData> & WindowId>(),
  },
  Telemetry: telemetryOperations,
  Application: applicationOperations,
};
export type TimerPlugins = typeof timerPlugins;
