// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { appActions } from '../store/index.ts';
import { Loader } from './loader.tsx';

const { setLoadingInitialized, setLoadingComplete, setContentLoaded } = appActions.loader;

// The tests share one store, so its flags must be reset. The fake timers must be in place before
// Loader renders and sets its timeouts.
beforeEach(() => {
  vi.useFakeTimers();
  setLoadingInitialized(false);
  setLoadingComplete(false);
  setContentLoaded(false);
});
afterEach(cleanup);

/**
 * With act, React also runs the effects that a timer leads to, such as the one that starts the
 * 2500 ms wait.
 */
const after = (ms: number) => act(() => vi.advanceTimersByTime(ms));
const flags = () => {
  const { loadingInitialized, loadingComplete } = appActions.store.getState().loader;
  return [loadingInitialized, loadingComplete];
};

test('with the initial wait, the page starts after 50 ms and the overlay stays for another 2500 ms', () => {
  render(<Loader initialWait />);
  after(49);
  expect(flags()).toEqual([false, false]);
  after(1);
  expect(flags()).toEqual([true, false]);
  // The content is ready early, so from here only the minimum time holds loading back.
  act(() => setContentLoaded(true));
  after(2499);
  expect(flags()).toEqual([true, false]);
  after(1);
  expect(flags()).toEqual([true, true]);
});

test('without the initial wait, the page starts at once, and the overlay stays until the content has loaded', () => {
  render(<Loader />);
  expect(flags()).toEqual([true, false]);
  // Well past the 2500 ms minimum, so only the missing content keeps loading incomplete.
  after(4000);
  expect(flags()).toEqual([true, false]);
  act(() => setContentLoaded(true));
  expect(flags()).toEqual([true, true]);
});

test('an overlay that is removed before its start changes no state', () => {
  // Unmounting clears the timeout of the initial wait, so the page never starts.
  render(<Loader initialWait />).unmount();
  after(5000);
  expect(flags()).toEqual([false, false]);
});
