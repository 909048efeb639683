import { useEffect, useRef, useState } from 'react';

/**
 * Shares a state between windows through a channel. Returns the latest state from another window, and a function that
 * sends one.
 */
export function useSharedState<State>(name: string): [State | null, (state: State) => void] {
  const [heard, setHeard] = useState<State | null>(null);
  const told = useRef<State>(null);
  const channel = useRef<BroadcastChannel>(null);
  useEffect(() => {
    const opened = new BroadcastChannel(name);
    channel.current = opened;
    opened.onmessage = ({ data }: MessageEvent<State | typeof QUESTION>) => {
      if (data !== QUESTION) setHeard(data);
      else if (told.current) opened.postMessage(told.current);
    };
    // The other window may have opened earlier or later, so ask for its state and send this one's.
    opened.postMessage(QUESTION);
    if (told.current) opened.postMessage(told.current);
    return () => opened.close();
  }, [name]);
  const tell = (state: State) => {
    told.current = state;
    channel.current?.postMessage(state);
  };
  return [heard, tell];
}

/** A window that opens later asks for the current state with this message. */
const QUESTION = 'what is shown?';
