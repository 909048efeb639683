import { useEffect, useState } from 'react';
import { pause } from '#common';
import { bridged } from '../bridged-window.ts';
import { useAppStore } from '../store/index.ts';
import { hasRegisteredInterest, registerDoroviZirazInterest } from './interest-record.ts';

export type InterestStatus = 'idle' | 'loading' | 'registered';

/** Minimum duration, so that the teacher notices that something is happening. */
const REGISTRATION_DELAY = 800;

/** Returns whether this teacher has registered for the trial, and a function to register her. */
export function useInterest() {
  const profile = useAppStore((state) => state.menu.userProfileData);
  const [status, setStatus] = useState<InterestStatus>('idle');
  const [isChecking, setChecking] = useState(true);
  const [hasFailed, setFailed] = useState(false);

  useEffect(() => {
    let isCurrent = true;
    setChecking(true);
    hasRegisteredInterest(profile).then((registered) => {
      if (!isCurrent) return;
      setStatus(registered ? 'registered' : 'idle');
      setFailed(false);
      setChecking(false);
    });
    return () => {
      isCurrent = false;
    };
  }, [profile]);

  const register = async () => {
    if (status === 'loading' || isChecking) return;
    setStatus('loading');
    setFailed(false);
    try {
      await pause(REGISTRATION_DELAY);
      if (!(await bridged.deskhost?.registerInterest())) throw new Error('The cloud gave no answer');
      await registerDoroviZirazInterest(profile);
      setStatus('registered');
    } catch (error) {
      console.error('Failed to register Dorovi Ziraz interest:', error);
      setStatus('idle');
      setFailed(true);
    }
  };

  return { status, isChecking, hasFailed, register, closeFailure: () => setFailed(false) };
}
