import { useEffect, useRef, useState } from 'react';

/** The newest state that another window has told on a channel, and a way to tell it there. */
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
    // Either window may have been first: with its question, or with something to tell.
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

/** Whoever comes later asks what is shown. */
const QUESTION = 'what is shown?';
