import { expect, test } from 'vitest';
import { host } from '../host.fixture.ts';
import { OWN_TIME, storedThemes, type TimerSettings } from '../settings/index.ts';
import { TimerStore } from './index.ts';

const sound = (fileName: string) => ({ fileName, displayName: 'Wie sie hier heißt' });

test.each<[Partial<TimerSettings>, string, object]>([
  [{ timerSound: sound('music_box') }, 'Sound Selected', { 'Sound Selected': 'Music Box' }],
  [
    { stopwatchSound: sound('beep-stopwatch') },
    'Sound Selected',
    { 'Sound Selected': 'Tick', 'Mode Selected': 'Stopwatch' },
  ],
  [{ endPhrase: sound('e4') }, 'Endphrase Selected', { 'Endphrase Selected': "Time's up, pencils down" }],
  [{ showTimerClockType: true }, 'Toggle Analog', {}],
  [{ showSecFormat: true }, 'Toggle Seconds Hand', { 'Toggle Seconds': 'True' }],
  [{ showCentiseconds: false }, 'Toggle Centiseconds', { 'Toggle Centiseconds': 'False' }],
  [{ theme: storedThemes[0] }, 'Theme Selected', { 'Theme Selected': storedThemes[0]!.name }],
  [{ timeZone: OWN_TIME }, 'Timezone Selected', { 'Timezone Selected': '' }],
])('the change %j is reported to the usage statistics in English', (change, event, properties) => {
  const around = host();
  new TimerStore(around).applySettingChange(change);
  expect(around.telemetry.track).toHaveBeenCalledExactlyOnceWith(event, properties);
});
