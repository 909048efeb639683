import { createContext, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react';
import type { SessionPair } from './portal-actions.ts';
import type { PortalSession } from './portal-session.ts';

const SessionContext = createContext<PortalSession | undefined>(undefined);

/** Provides the session to the frame and the app in it. */
export function SessionProvider({ session, children }: { session: PortalSession; children: ReactNode }) {
  return <SessionContext value={session}>{children}</SessionContext>;
}

export function useSessionContext(): SessionPair {
  return useSessionContextOrWarn();
}

/** Returns the given session, or that of the nearest provider. */
export function useSessionContextOrWarn(given?: SessionPair): SessionPair {
  const session = useContext(SessionContext);
  if (!given && !session) throw new Error('useSessionContext must be used within a SessionProvider');
  const state = useSyncExternalStore(session?.store.subscribe ?? subscribeToNothing, () => session?.store.getState());
  return useMemo(() => given ?? [state!, session!], [given, state, session]);
}

const subscribeToNothing = () => () => {};
