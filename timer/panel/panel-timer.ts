import { createContext, use } from 'react';
import type { Celebration, Host, Phrases } from '#webcommon';
import { logFailure, ownerIdOf, type PanelApp, type PanelWindow } from '#webcommon/host/panel';
import { findOption, type TimerFormatter, type TimerSettings } from '../settings/index.ts';
import { TimerStore } from '../store/index.ts';
import { type LaunchRequest, TimerInstance } from './timer-instance.ts';
import { plugins } from './timer-program.ts';

/** The Timer in a floating window of the panel. */
export class PanelTimer {
  readonly panel: PanelApp<TimerSettings>;
  readonly host: Host<TimerSettings>;
  readonly timer: TimerStore;
  readonly assistant: TimerInstance | undefined;
  /** The voice assistant's request that started the app; undefined if the teacher started it. */
  launch: LaunchRequest | undefined;

  constructor(panel: PanelApp<TimerSettings>) {
    this.panel = panel;
    const { host, window } = panel;
    const open = async () => {
      if (!(await window.openEditor('settings'))) this.timer.closeDrawer();
    };
    this.host = panel.isEditor
      ? host
      : { ...host, editWindow: { open: () => void open(), close: () => void window.closeEditor() } };
    this.timer = new TimerStore(this.host);
    this.assistant = TimerInstance.on(panel.facts, ownerIdOf(window.id));
  }

  get window(): PanelWindow<TimerSettings> {
    return this.panel.window;
  }

  /** Sets the phrases that the panel shows over the window, in the language of the page. */
  speak(formatter: TimerFormatter): void {
    this.host.effects.phrases = panelPhrases(formatter, this.window.id);
  }
}

const { FloatWindowHelper } = plugins;

/** Storage key of the latest announcement on the panel, which shows one at a time for all windows. */
const ANNOUNCEMENT_KEY = 'endAnnouncement';

function panelPhrases(formatter: TimerFormatter, windowId: string): Phrases {
  const textOf = (fileName: string) => {
    const option = fileName === 'none' ? undefined : findOption('endPhrase', { fileName }, formatter);
    return option?.displayName ?? '';
  };
  const pathOf = (celebration: Celebration | undefined) =>
    celebration ? `public/assets/celebration/${celebration}.json` : '';
  return {
    preview: (phrase) => void FloatWindowHelper.showEndPhrasePreview({ message: textOf(phrase) }).catch(logFailure),
    announce: (phrase, celebration, milliseconds) => {
      const [message, path] = [textOf(phrase), pathOf(celebration)];
      if (!message && !path) return;
      FloatWindowHelper.showEndCelebrationAndPhrase({ message, path }).catch(logFailure);
      const announcement = `${windowId} ${Date.now()}`;
      localStorage.setItem(ANNOUNCEMENT_KEY, announcement);
      setTimeout(() => {
        // The countdown of another window may have ended since.
        if (localStorage.getItem(ANNOUNCEMENT_KEY) !== announcement) return;
        FloatWindowHelper.stopCelebrationAndPhrase().catch(logFailure);
      }, milliseconds);
    },
  };
}

export const PanelTimerContext = createContext<PanelTimer | undefined>(undefined);

export function usePanelTimer(): PanelTimer {
  const panel = use(PanelTimerContext);
  if (!panel) throw new Error('The component stands outside the panel');
  return panel;
}
