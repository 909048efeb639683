import { useEffect, useEffectEvent } from 'react';

/** Tells the main process that the page listens now. Comes after the page's other listeners: the answer may be prompt. */
export function useNativeMessages({ onMessageInterfaceReady }: { onMessageInterfaceReady: () => void }): void {
  const announce = useEffectEvent(onMessageInterfaceReady);
  useEffect(() => announce(), []);
}
