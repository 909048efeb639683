import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { type Host, isShown } from '#webcommon';
import { TimerElementIds } from '../../element-id.ts';
import type { TimerSettings } from '../../settings/index.ts';
import type { TimerStore } from '../../store/index.ts';
import { useTimerApp } from '../../timer-context.ts';
import type { Run, RunState } from './run.ts';

/** A run that lives as long as its face, and that Escape pauses. */
export function useRun<State extends RunState, Counter extends Run<State>>(
  build: (timer: TimerStore, ticks: Host<TimerSettings>['ticks']) => Counter,
): [Counter, State] {
  const { timer, host } = useTimerApp();
  const [run] = useState(() => build(timer, host.ticks));
  useEffect(() => run.follow(), [run]);
  const pauseByEscape = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented || run.state.status !== 'running') return;
    if (timer.state.isEditDrawerMode || isSomethingOpen()) return;
    run.pause();
    // The button is the one that was there for the pause.
    document.getElementById(TimerElementIds.pause)?.focus();
  });
  useEffect(() => {
    window.addEventListener('keydown', pauseByEscape);
    return () => window.removeEventListener('keydown', pauseByEscape);
  }, []);
  return [run, useStore(run.store) as State];
}

/** Then Escape closes that, and the class's time runs on. */
function isSomethingOpen(): boolean {
  return [...document.querySelectorAll('[role=dialog], [role=menu], [role=listbox]')].some(isShown);
}
