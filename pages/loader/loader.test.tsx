// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { appActions } from '../store/index.ts';
import { Loader } from './loader.tsx';

const { setLoadingInitialized, setLoadingComplete, setContentLoaded } = appActions.loader;

beforeEach(() => {
  vi.useFakeTimers();
  setLoadingInitialized(false);
  setLoadingComplete(false);
  setContentLoaded(false);
});
afterEach(cleanup);

const after = (ms: number) => act(() => vi.advanceTimersByTime(ms));
const flags = () => {
  const { loadingInitialized, loadingComplete } = appActions.store.getState().loader;
  return [loadingInitialized, loadingComplete];
};

test('content that stands at once waits 50 ms for its start and 2500 ms for the end of the overlay', () => {
  render(<Loader initialWait />);
  after(49);
  expect(flags()).toEqual([false, false]);
  after(1);
  expect(flags()).toEqual([true, false]);
  act(() => setContentLoaded(true));
  after(2499);
  expect(flags()).toEqual([true, false]);
  after(1);
  expect(flags()).toEqual([true, true]);
});

test('without the initial wait the page starts at once, and slow content keeps the overlay', () => {
  render(<Loader />);
  expect(flags()).toEqual([true, false]);
  after(4000);
  expect(flags()).toEqual([true, false]);
  act(() => setContentLoaded(true));
  expect(flags()).toEqual([true, true]);
});

test('an overlay that goes before its start sets nothing', () => {
  render(<Loader initialWait />).unmount();
  after(5000);
  expect(flags()).toEqual([false, false]);
});
