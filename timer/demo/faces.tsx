import { createRoot } from 'react-dom/client';
import { timerMessages } from '#i18n/timer';
import { CelebrationLayer, type Host, PageEffects, PageSounds, PortalLanguageProvider } from '#webcommon';
import { TimerFace } from '../faces/index.ts';
import { english, getTimerThemes, soundFiles, type TimerSettings } from '../settings/index.ts';
import { TimerStore } from '../store/index.ts';
import { TimerContext } from '../timer-context.ts';
import './faces.css';

/**
 * Shows all faces, or one that fills the page: `?settings={"appMode":"Clock"}`, with `&theme=1` and `&locale=ar`. The
 * stores are in `window.timers`.
 */
const asked = new URLSearchParams(location.search);
const settings: Partial<TimerSettings> = JSON.parse(asked.get('settings') ?? 'null');
const theme = getTimerThemes(english)[Number(asked.get('theme') ?? 0)]!;

const all: Partial<TimerSettings>[] = [
  { appMode: 'Timer' },
  { appMode: 'Timer', showTimerClockType: true },
  { appMode: 'Stopwatch', showCentiseconds: true },
  { appMode: 'Clock', showSecFormat: true },
  { appMode: 'Clock', showAnalogClock: true, showSecFormat: true, show24HrsClockFormat: true },
  { appMode: 'Clock', showAnalogClock: true, isClockLayout: false },
];

const host = {
  storage: { windowId: 1, update: () => {} },
  sounds: new PageSounds(),
  effects: new PageEffects(),
  telemetry: { track: () => {} },
  ticks: {
    every: (milliseconds, tick) => {
      const timer = setInterval(tick, milliseconds);
      return () => clearInterval(timer);
    },
  },
} as Partial<Host<TimerSettings>> as Host<TimerSettings>;

host.sounds.load(soundFiles);
const timers = (settings ? [settings] : all).map((face) => {
  const timer = new TimerStore(host);
  timer.store.setState({ theme, ...face });
  return timer;
});
Object.assign(window, { timers });

createRoot(document.getElementById('root')!).render(
  <PortalLanguageProvider locale={asked.get('locale') ?? 'en'} texts={timerMessages}>
    <main className={settings ? 'one-face' : 'all-faces'}>
      {timers.map((timer, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the faces never change their order
        <TimerContext key={index} value={{ timer, host }}>
          <section>
            <TimerFace />
          </section>
        </TimerContext>
      ))}
    </main>
    <CelebrationLayer effects={host.effects} onClick={() => host.effects.stop()} />
  </PortalLanguageProvider>,
);
