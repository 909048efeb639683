import type { TimerPlugins, TimerZoomSize } from '#platform/panel/plugins';
import type { AccountService } from './accounts.ts';
import { type ProgramAnswers, windowAnswers } from './answers.ts';
import type { VoiceAssistant } from './assistant.ts';
import { type FloatingWindows, isEditor } from './floating-windows.ts';
import type { Player } from './player.ts';
import { turnFrom } from './remote-control.ts';
import { statistics } from './statistics.ts';
import type { Zoom } from './window-sizes.ts';

const zooms: Readonly<Record<Exclude<TimerZoomSize, 'minimize'>, Zoom>> = {
  'full screen': 'full',
  large: 'large',
  medium: 'medium',
  small: 'small',
};

/** What the panel's program for the Timer answers to calls of its plugins. */
export function timerAnswers(
  windows: FloatingWindows,
  player: Player,
  accounts: AccountService,
  assistant: VoiceAssistant,
  exit: () => void,
): ProgramAnswers<TimerPlugins> {
  return {
    FloatWindowHelper: {
      ...windowAnswers(windows, player),
      getWindowsCount: () => ({ windowCount: String(windows.mainWindows.length) }),
      addFloatWindow: ({ windowId }) => (windows.open(windowId) ? {} : { maxWindowsReached: true }),
      getZoomSize: ({ windowId }) => {
        const zoom = windows.find(windowId)?.zoom;
        return { zoomSize: Object.entries(zooms).find(([, each]) => each === zoom)?.[0] as TimerZoomSize };
      },
      setZoomSize: ({ windowId, zoomSize }) => {
        const zoom = Object.hasOwn(zooms, zoomSize) ? zooms[zoomSize as 'small'] : undefined;
        if (!zoom) throw new Error(`No size "${zoomSize}"`);
        if (zoom === 'full') windows.enterFullScreen();
        else windows.setZoom(windowId, zoom);
        return {};
      },
      handleHideTimer: ({ windowId, width, height }) => {
        windows.change(windowId, (window) =>
          width && height
            ? { before: window.before ?? window, width: Number(width), height: Number(height) }
            : { ...sizeAndPlace(window.before ?? window), before: undefined },
        );
        return {};
      },
      changeWindowSize: () => ({}),
      notifyTimerFirstPageLoadCompletion: () => ({}),
      openEditMode: ({ windowId }) => {
        windows.openEditor(windowId, 'Settings');
        return {};
      },
      exitEditMode: ({ windowId }) => {
        if (!isEditor(windowId) || !windows.close(windowId)) throw new Error(`No window ${windowId}`);
        return {};
      },
      unSubscribeResizeEvent: ({ windowId }) => {
        windows.unsubscribe(windowId, 'SIZE_CHANGE_EVENT_LISTENER');
        return {};
      },
      subscribeFocusChangeEvent: ({ windowId }) => {
        windows.subscribe(windowId, 'FOCUS_CHANGE_EVENT_LISTENER');
        return {};
      },
      unSubscribeFocusChangeEvent: ({ windowId }) => {
        windows.unsubscribe(windowId, 'FOCUS_CHANGE_EVENT_LISTENER');
        return {};
      },
      navigateWindow: ({ windowId, direction }) => {
        turnFrom(windows, windowId, direction);
        return {};
      },
      showEndCelebrationAndPhrase: ({ message, path }) => {
        if (path) player.celebrate(path, false);
        player.say(message, 'phrase', false);
        return {};
      },
      stopCelebrationAndPhrase: () => {
        player.effects.stop();
        player.say('');
        return {};
      },
      showEndCelebrationPreview: ({ path }) => {
        player.celebrate(path);
        return {};
      },
      showEndPhrasePreview: ({ message }) => {
        player.say(message);
        return {};
      },
    },
    IdentityAPI: accounts.answers('Timer'),
    VoiceAssistantHelper: {
      getVoiceAssistantJSONData: () => ({ voiceAssistantJSONString: assistant.takeRequest('Timer') }),
      insertTimerData: (instance) => assistant.note('Timer', instance),
      updateTimerData: (instance) => assistant.note('Timer', instance),
    },
    Telemetry: statistics.answers,
    Application: {
      exitApp: () => {
        exit();
        return {};
      },
    },
  };
}

const sizeAndPlace = ({ x, y, width, height }: { x: number; y: number; width: number; height: number }) => ({
  x,
  y,
  width,
  height,
});
