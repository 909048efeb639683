import { useEffect, useState } from 'react';
import { fromText } from '#bridge';
import { SignInStatus } from '#common';
import { bridged, listenTo } from '../bridged-window.ts';

/** Whether somebody is signed in. `loaded`: the main process has said so, or could not be asked. */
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

async function askStatus(): Promise<boolean> {
  try {
    return (await bridged.deskhost?.getSignInStatus())?.signedIn === true;
  } catch (error) {
    console.error('Failed to check initial sign-in status:', error);
    return false;
  }
}
