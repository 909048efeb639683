import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { useStore } from 'zustand';
import type { SessionPair } from './portal-actions.ts';
import type { PortalSession } from './portal-session.ts';

const SessionContext = createContext<PortalSession | undefined>(undefined);

/** Hands the session to the frame and to the app within it. */
export function SessionProvider({ session, children }: { session: PortalSession; children: ReactNode }) {
  return <SessionContext value={session}>{children}</SessionContext>;
}

export function useSessionContext(): SessionPair {
  const session = useContext(SessionContext);
  if (!session) throw new Error('useSessionContext must be used within a SessionProvider');
  const state = useStore(session.store);
  return useMemo(() => [state, session], [state, session]);
}
