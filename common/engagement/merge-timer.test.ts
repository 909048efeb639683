import { expect, test } from 'vitest';
import type { AppSettings } from './app-settings.ts';
import { changedTimer, mergedTimer, withShownFace } from './merge-timer.ts';
import { randomFrom } from './random.fixture.ts';

const minutes = (mins: number) => ({ hrs: 0, mins, secs: 0 });
const start: AppSettings = {
  appMode: 'Timer',
  timerTime: { hours: 0, minutes: 5, seconds: 0 },
  isClockLayout: true,
  theme: 'grey',
  timerSound: 'none',
  timerPresets: [minutes(1), minutes(2), minutes(5), minutes(10)],
  _updatedTime: 1,
};
/** Merges in both orders and expects the same result. */
function met(one: AppSettings, other: AppSettings): AppSettings {
  const merged = mergedTimer(one, other);
  expect(mergedTimer(other, one)).toEqual(merged);
  return merged;
}

test('merging two windows keeps the settings and presets changed in both, and the timer mode of the later one', () => {
  const clock = { appMode: 'Clock', theme: 'blue', timerPresets: [minutes(2), minutes(5), minutes(10), minutes(45)] };
  const short = {
    timerTime: minutes(3),
    timerSound: 'harp',
    timerPresets: [minutes(1), minutes(2), minutes(7), minutes(10)],
  };
  const [one, other] = [changedTimer(start, { ...start, ...clock }, 5), changedTimer(start, { ...start, ...short }, 6)];
  expect(met(one, other)).toMatchObject({
    appMode: 'Timer',
    timerTime: minutes(3),
    theme: 'blue',
    timerSound: 'harp',
    timerPresets: [minutes(2), minutes(7), minutes(10), minutes(45)],
    _updatedTime: 6,
  });
});

test("choosing a value that is already set doesn't undo changes of other windows", () => {
  const own = changedTimer(start, { ...start, theme: 'blue' }, 4);
  const again = changedTimer(own, { ...own, timerTime: { hours: 0, minutes: 5, seconds: 0 } }, 6);
  expect(met(changedTimer(start, { ...start, timerSound: 'harp' }, 5), again)).toMatchObject({
    timerSound: 'harp',
    theme: 'blue',
  });
});

test("a countdown that continues after a sign-in doesn't replace the saved time of the new teacher", () => {
  const running = { appMode: 'Stopwatch', timerTime: minutes(45), isClockLayout: true };
  const chosen = changedTimer(start, { ...start, timerTime: minutes(3) }, 5);
  for (const hers of [start, { ...start, _createdTime: 1 }, chosen]) {
    const shown = withShownFace(hers, running);
    expect(shown).toMatchObject(running);
    const changed = changedTimer(shown, { ...shown, theme: 'blue' }, 6);
    expect(met(hers, changed)).toMatchObject({ appMode: 'Timer', timerTime: hers.timerTime, theme: 'blue' });
    const reset = changedTimer(changed, { ...changed, timerTime: minutes(9) }, 7);
    expect(met(hers, reset)).toMatchObject({ appMode: 'Stopwatch', timerTime: minutes(9) });
  }
});

test('merging with an empty record removes no settings', () => {
  const untouched = { ...start, _createdTime: 1 };
  expect(mergedTimer(untouched, {})).toMatchObject(untouched);
});

test('all settings written by a program without dates count as changed', () => {
  const one = changedTimer(start, { ...start, theme: 'blue' }, 5);
  const old = { ...one, theme: 'red', timerPresets: [minutes(1), minutes(2), minutes(5), minutes(9)], _updatedTime: 7 };
  const other = changedTimer(one, { ...one, theme: 'green', timerSound: 'harp' }, 6);
  expect(met(old, other)).toMatchObject({ theme: 'red', timerSound: 'none', timerPresets: old.timerPresets });
  expect(met({ ...one, timerPresets: 'none', presets: [null], dates: 5 }, other).timerPresets).toEqual(
    start.timerPresets,
  );
});

test('after changes in any order, no replaced value comes back, and all copies are the same', () => {
  const faults = Array.from({ length: 300 }, (_, seed) => faultsOf(seed).map((fault) => `seed ${seed}: ${fault}`));
  expect(faults.flat()).toEqual([]);
});

/** Simulates four windows, each with its own clock, that are merged in pairs. Sometimes one gets earlier settings back. */
function faultsOf(seed: number): string[] {
  const random = randomFrom(seed);
  const pick = (count: number) => Math.floor(random() * count);
  const windows = [start, start, start, start];
  const clocks = windows.map(() => pick(1000));
  const faces = new Set([JSON.stringify([start.appMode, start.timerTime])]);
  const replaced = new Set<string>();
  const backups = [start];
  for (let step = 1; step <= 40; step += 1) {
    const [at, from] = [pick(4), pick(4)];
    const before = windows[at]!;
    const presets = before.timerPresets as object[];
    const kind = random();
    let after = before;
    if (kind < 0.2) after = { ...before, appMode: `mode ${step}`, timerTime: `time ${step}` };
    else if (kind < 0.4) after = { ...before, theme: `theme ${step}` };
    else if (kind < 0.6) {
      const gone = pick(4);
      replaced.add(JSON.stringify(presets[gone]));
      after = { ...before, timerPresets: presets.with(gone, { hrs: step, mins: pick(60), secs: 0 }) };
    } else if (kind < 0.7) after = { ...before };
    else if (kind < 0.75 && at !== from) {
      windows[from] = mergedTimer(windows[from]!, before);
      backups.push(before);
      windows[at] = backups[pick(backups.length)]!;
      continue;
    }
    if (after.theme !== before.theme) replaced.add(JSON.stringify(before.theme));
    faces.add(JSON.stringify([after.appMode, after.timerTime]));
    windows[at] =
      after === before ? mergedTimer(before, windows[from]!) : changedTimer(before, after, step * 50 + clocks[at]!);
  }
  const [merged, ...others] = [0, 1, 2, 3].map((first) =>
    [1, 2, 3].reduce((settings, next) => mergedTimer(settings, windows[(first + next) % 4]!), windows[first]!),
  ) as [AppSettings, ...AppSettings[]];
  const { appMode, timerTime, theme, timerPresets } = merged;
  const back = [theme, ...(timerPresets as object[])].filter((value) => replaced.has(JSON.stringify(value)));
  return [
    ...back.map((value) => `${JSON.stringify(value)} is back`),
    ...((timerPresets as object[]).length === 4 ? [] : ['there are no four presets']),
    ...(faces.has(JSON.stringify([appMode, timerTime])) ? [] : ['nobody had this face']),
    ...others.filter((other) => JSON.stringify(other) !== JSON.stringify(merged)).map(() => 'copies differ'),
  ];
}
