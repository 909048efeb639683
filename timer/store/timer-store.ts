import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { type Host, isCelebration, NO_EFFECT, usualSettings } from '#webcommon';
import type { Countdown } from '../faces/countdown/countdown.ts';
import { english, getTimeZone, type TimerFormatter, type TimerSettings, timerSettings } from '../settings/index.ts';
import { type TimerTelemetry, timerTelemetry } from './telemetry.ts';

export const DrawerTab = { SETTINGS: 'settings', STYLES: 'styles' } as const;
export type DrawerTab = (typeof DrawerTab)[keyof typeof DrawerTab];

/** The settings, and what only the open page knows. */
export interface TimerState extends TimerSettings {
  /** The settings drawer is open. */
  isEditDrawerMode: boolean;
  selectedTab: DrawerTab;
  /** A countdown or the stopwatch runs. Only the face that counts says so. */
  isTimerPlaying: boolean;
  /** The chosen phrase stands over the face. The celebration is in the host's `effects`. */
  isShowEndphraseText: boolean;
}

/** How long a celebration and a phrase are seen, and the sound at the end of a countdown is heard. */
const END_EFFECTS = 5000;
const END_SOUND = 3000;

/** In English, as the usage statistics hear everything. */
const settings = timerSettings(english);

/**
 * What a Timer window shows, and every way to change it. A setting goes into the store, then to wherever the host keeps
 * it, then to the usage statistics.
 */
export class TimerStore {
  readonly store;
  readonly telemetry: TimerTelemetry;
  readonly #host: Host<TimerSettings>;
  /** Hears when the countdown begins, pauses and stands again at its set time. */
  onCountdown: (countdown: Countdown) => void = () => {};
  #endOfPhrase: ReturnType<typeof setTimeout> | undefined;
  #endOfSound: ReturnType<typeof setTimeout> | undefined;

  constructor(host: Host<TimerSettings>) {
    this.#host = host;
    this.telemetry = timerTelemetry(host.telemetry);
    this.store = createStore<TimerState>(() => ({
      // Until the window's own are restored.
      ...usualSettings(settings),
      isEditDrawerMode: false,
      selectedTab: DrawerTab.SETTINGS,
      isTimerPlaying: false,
      isShowEndphraseText: false,
    }));
  }

  get state(): TimerState {
    return this.store.getState();
  }

  /** Takes restored settings. */
  apply(settings: TimerSettings, formatter: TimerFormatter): void {
    this.store.setState({ ...settings, timeZone: getTimeZone(settings.timeZone, formatter) });
  }

  /** The teacher has changed settings. */
  applySettingChange(changes: Partial<TimerSettings>): void {
    this.store.setState(changes);
    this.#host.storage.update(changes);
    this.telemetry.sendChanges<TimerSettings>(settings, changes);
  }

  openDrawer(): void {
    this.store.setState({ isEditDrawerMode: true, selectedTab: DrawerTab.SETTINGS });
    this.#host.editWindow?.open('settings');
  }

  closeDrawer(): void {
    if (!this.state.isEditDrawerMode) return;
    this.store.setState({ isEditDrawerMode: false });
    this.#host.editWindow?.close();
  }

  selectTab(selectedTab: DrawerTab): void {
    this.store.setState({ selectedTab });
  }

  /** A countdown has come to its end: what was chosen for it is heard and seen, also when the window goes on. */
  announceEnd(): void {
    const { fileName } = this.state.timerSound;
    clearTimeout(this.#endOfSound);
    this.#host.sounds.play(fileName, { pausedByInputExcept: ['Enter'] });
    this.#endOfSound = setTimeout(() => this.#host.sounds.pause(fileName), END_SOUND);
    const { phrases } = this.#host.effects;
    const { endPhrase, timerCelebration } = this.state;
    const celebration = isCelebration(timerCelebration.fileName) ? timerCelebration.fileName : undefined;
    if (phrases) phrases.announce(endPhrase.fileName, celebration);
    else {
      this.celebrate();
      this.showEndPhrase();
    }
  }

  /** Shows the chosen celebration for its time; the one before it ends. */
  celebrate(): void {
    const { fileName } = this.state.timerCelebration;
    if (isCelebration(fileName)) this.#host.effects.celebrate(fileName, END_EFFECTS);
    else this.#host.effects.stop();
  }

  /** Shows the chosen phrase for its time. */
  showEndPhrase(): void {
    const { phrases } = this.#host.effects;
    if (phrases) {
      phrases.preview(this.state.endPhrase.fileName);
      return;
    }
    clearTimeout(this.#endOfPhrase);
    this.store.setState({ isShowEndphraseText: this.state.endPhrase.fileName !== NO_EFFECT });
    this.#endOfPhrase = setTimeout(() => this.#hideEndPhrase(), END_EFFECTS);
  }

  /** A click anywhere ends both. */
  hideEndEffects(): void {
    this.#host.effects.stop();
    this.#hideEndPhrase();
  }

  #hideEndPhrase(): void {
    clearTimeout(this.#endOfPhrase);
    this.store.setState({ isShowEndphraseText: false });
  }
}

/** Draws again when what is selected changes. */
export function useTimer<Selected>(timer: TimerStore, select: (state: TimerState) => Selected): Selected {
  return useStore(timer.store, select);
}
