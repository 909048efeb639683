/*
 * Combines one question to the main process at mount with the status messages that follow. Any
 * message other than `SUCCESS` counts as signed out, and the listener is removed at unmount.
 */
import { useEffect, useState } from 'react';
import { fromText } from '#bridge';
import { SignInStatus } from '#common';
import { bridged, listenTo } from '../bridged-window.ts';

/** Returns whether a teacher is signed in. `loaded`: the main process has answered, or can't be reached. */
export function useSignInStatus(): { isSignedIn: boolean; loaded: boolean } {
  const [isSignedIn, setSignedIn] = useState(false);
  const [loaded, setLoaded] = useState(false);
  useEffect(() => {
    const remove = listenTo('useSignInStatusListener', (text) =>
      setSignedIn(fromText(text).msg === SignInStatus.SUCCESS),
    );
    askStatus().then((signedIn) => {
      setSignedIn(signedIn);
      setLoaded(true);
    });
    return remove;
  }, []);
  return { isSignedIn, loaded };
}

/**
 * Never rejects, so the caller sets `loaded` even after a failed call. Without `deskhost` the
 * optional chain gives undefined, which `=== true` turns into false.
 */
async function askStatus(): Promise<boolean> {
  try {
    return (await bridged.deskhost?.getSignInStatus())?.signedIn === true;
  } catch (error) {
    console.error('Failed to check initial sign-in status:', error);
    return false;
  }
}
