import { useEffect, useEffectEvent } from 'react';

interface PageEvents {
  /** The teacher closes the tab or goes to another address. */
  onClose(): void;
  /** The browser has installed the app. */
  onInstalled(): void;
}

export function usePageEvents({ onClose, onInstalled }: PageEvents): void {
  const closed = useEffectEvent(onClose);
  const installed = useEffectEvent(onInstalled);
  useEffect(() => {
    const stop = new AbortController();
    window.addEventListener('pagehide', () => closed(), stop);
    window.addEventListener('appinstalled', () => installed(), stop);
    return () => stop.abort();
  }, []);
}
