import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { host } from '../../host.fixture.ts';
import { english } from '../../settings/index.ts';
import { TimerStore } from '../../store/index.ts';
import { stopwatchAtZero, stopwatchMovement } from './stopwatch.ts';
import { StopwatchRun } from './stopwatch-run.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open(showCentiseconds: boolean) {
  const around = host();
  const timer = new TimerStore(around);
  timer.store.setState({ showCentiseconds });
  const run = new StopwatchRun(timer, around.ticks);
  run.follow();
  return { timer, run, shown: () => `${run.state.status} ${run.state.elapsed}` };
}

test('without centiseconds, a stopwatch paused at 2.5 s continues from 2 s', () => {
  const { run, shown } = open(false);
  run.play();
  vi.advanceTimersByTime(2500);
  run.pause();
  expect(shown()).toBe('paused 2000');
  run.play();
  vi.advanceTimersByTime(1000);
  expect(shown()).toBe('running 3000');
});

test('a running stopwatch counts centiseconds as soon as another teacher signs in who wants to see them', () => {
  const { timer, run } = open(false);
  run.play();
  vi.advanceTimersByTime(1500);
  timer.changeTeacher({ ...timer.state, showCentiseconds: true }, english);
  vi.advanceTimersByTime(100);
  expect(run.state.elapsed).toBeGreaterThan(1550);
});

test('a running stopwatch pauses while the settings are open, and a paused one stays paused', () => {
  const { timer, run, shown } = open(true);
  run.play();
  vi.advanceTimersByTime(1000);
  timer.openDrawer();
  vi.advanceTimersByTime(1000);
  expect(shown()).toBe('paused 1000');
  timer.closeDrawer();
  expect(run.state.status).toBe('running');
  run.pause();
  timer.openDrawer();
  timer.closeDrawer();
  expect(run.state.status).toBe('paused');
});

test.each([
  ['stops at 99:59:59', 360_500_000, 'paused 359999000'],
  ['is never below zero', -5000, 'running 0'],
])('the stopwatch %s', (_, now, shown) => {
  const { status, elapsed } = stopwatchMovement.ticked(stopwatchMovement.started(stopwatchAtZero, 0), now);
  expect(`${status} ${elapsed}`).toBe(shown);
});
