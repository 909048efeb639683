import type { SpinnerPlugins, SpinnerZoomSize } from '#platform/panel/plugins';
import type { AccountService } from './accounts.ts';
import { type ProgramAnswers, windowAnswers } from './answers.ts';
import type { VoiceAssistant } from './assistant.ts';
import { chooseFile, download } from './files.ts';
import { type FloatingWindows, isEditor } from './floating-windows.ts';
import type { Player } from './player.ts';
import { turnFrom } from './remote-control.ts';
import { statistics } from './statistics.ts';
import type { Zoom } from './window-sizes.ts';

const zooms: Readonly<Record<Exclude<SpinnerZoomSize, 'MINIMIZE'>, Zoom>> = {
  'FULL SCREEN': 'full',
  LARGE: 'large',
  MEDIUM: 'medium',
  SMALL: 'small',
};

/** What the panel's program for the Spinner answers to calls of its plugins. */
export function spinnerAnswers(
  windows: FloatingWindows,
  player: Player,
  accounts: AccountService,
  assistant: VoiceAssistant,
  exit: () => void,
): ProgramAnswers<SpinnerPlugins> {
  return {
    FloatWindowHelper: {
      ...windowAnswers(windows, player),
      addFloatWindow: ({ windowId }) => (windows.open(windowId) ? {} : { maxWindowsReached: true }),
      getZoomSize: ({ windowId }) => {
        const zoom = windows.find(windowId)?.zoom;
        return { zoomSize: Object.entries(zooms).find(([, each]) => each === zoom)?.[0] as SpinnerZoomSize };
      },
      setZoomSize: ({ windowId, zoomSize }) => {
        if (zoomSize === 'FULL SCREEN' || !Object.hasOwn(zooms, zoomSize)) throw new Error(`No size "${zoomSize}"`);
        windows.setZoom(windowId, zooms[zoomSize as 'SMALL'] as Exclude<Zoom, 'full'>);
        return {};
      },
      enterFullScreen: () => {
        windows.enterFullScreen();
        return {};
      },
      minimizeWindow: ({ windowId }) => {
        windows.minimize(windowId);
        return {};
      },
      notifySpinnerFirstPageLoadCompletion: () => ({}),
      openEditWindow: ({ editWindowId, windowType }) => {
        if (windowType !== 'list' && windowType !== 'Settings') throw new Error(`No window "${windowType}"`);
        windows.openEditor(editWindowId, windowType);
        return {};
      },
      exitEditWindow: ({ editWindowId }) => {
        if (!isEditor(editWindowId) || !windows.close(editWindowId)) throw new Error(`No window ${editWindowId}`);
        return {};
      },
      enableTouchAndMove: ({ windowId, enable }) => {
        windows.change(windowId, () => ({ isTouchable: enable }));
        return {};
      },
      navigate: ({ windowId, direction }) => {
        turnFrom(windows, windowId, direction);
        return {};
      },
      playSpinningTickSound: ({ durationInMills }, caller) => {
        player.play(caller, 'public/assets/sounds/spinner_rotation_tick.mp3', true);
        setTimeout(() => player.stop(caller), durationInMills);
        return {};
      },
      showEndCelebration: ({ path }) => {
        player.celebrate(path);
        return {};
      },
      importCSVFile: async () => {
        const file = await chooseFile();
        if (!file) return {};
        if (!/\.csv$/i.test(file.name)) return { invalidFileSelection: true, fileName: file.name };
        const text = await file.text();
        return { fileName: file.name, entries: text.split(/\r?\n/).map((row) => row.split(',')) };
      },
      downloadSampleCSV: async ({ path, successMessage, failureMessage }) => {
        await download(player.addressOf(path), 'sample.csv').then(
          () => player.say(successMessage, 'notice'),
          () => player.say(failureMessage, 'notice'),
        );
        return {};
      },
    },
    IdentityAPI: accounts.answers('Spinner'),
    VoiceAssistantHelper: {
      getVoiceAssistantJSONData: () => ({ voiceAssistantJSONString: assistant.takeRequest('Spinner') }),
      insertSpinnerData: (instance) => assistant.note('Spinner', instance),
      updateSpinnerData: (instance) => assistant.note('Spinner', instance),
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
