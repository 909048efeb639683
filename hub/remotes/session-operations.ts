/*
 * Registers a handler on the messaging service for each session operation and guards them all with
 * one shared wrapper. A request passes the capability check, then its arguments are checked where
 * needed, then the operation runs, and the answer is the session status read afterwards. The
 * returned remover takes all the handlers away again.
 */
import type { Remover } from '#common';
import type { MessagingService } from '#hub';
import type { JoinTarget } from './connection-broker.ts';
import { RemotesCapability } from './remotes-capability.ts';
import type { HostArguments, JoinArguments } from './session-arguments.ts';
import type { SessionStatus } from './session-status.ts';

interface Sessions {
  hostSession(args: HostArguments): Promise<SessionStatus>;
  joinSession(args: JoinArguments): Promise<SessionStatus>;
  disconnect(): void;
  approveJoin(connectionId: string): Promise<void>;
  denyJoin(connectionId: string): Promise<void>;
  prefetchJoin(target: JoinTarget): Promise<void>;
  sessionStatus(): Promise<SessionStatus>;
}

type Arguments = Record<string, unknown>;

/** Registers the session operations for widgets. Each needs one of certain capabilities. */
export function registerSessionOperations(
  messaging: MessagingService,
  sessions: Sessions,
  getCapabilities: (channelId: string) => readonly string[] | undefined,
): Remover {
  const { Session, Host, Join } = RemotesCapability;
  // One capability from `needs` is enough, so a widget with either Host or Join may leave.
  // `remotes.status` runs nothing, because the wrapper returns the status anyway.
  const operations: Record<string, { needs: string[]; run(args: Arguments): unknown }> = {
    'remotes.host': { needs: [Host], run: (args) => sessions.hostSession(args) },
    'remotes.join': { needs: [Join], run: (args) => sessions.joinSession(args) },
    'remotes.leave': { needs: [Host, Join], run: () => sessions.disconnect() },
    'remotes.status': { needs: [Session, Host, Join], run: () => {} },
    'remotes.approveJoin': {
      needs: [Host],
      run: (args) => sessions.approveJoin(connectionIdIn(args, 'remotes.approveJoin')),
    },
    'remotes.denyJoin': { needs: [Host], run: (args) => sessions.denyJoin(connectionIdIn(args, 'remotes.denyJoin')) },
    'remotes.prefetchJoin': { needs: [Join], run: (args) => sessions.prefetchJoin(joinTargetIn(args)) },
  };
  const removers = Object.entries(operations).map(([name, { needs, run }]) =>
    messaging.handle(name, async (args, { channelId }) => {
      // A channel without known capabilities is treated as having none, and is refused.
      const capabilities = getCapabilities(channelId) ?? [];
      if (!needs.some((capability) => capabilities.includes(capability))) {
        const missing = needs.map((capability) => `"${capability}"`).join(' or ');
        throw new Error(`widget-remote: widget "${channelId}" lacks the ${missing} capability`);
      }
      // Missing arguments become an empty object, so that the checks below can destructure them
      // and throw their own message. Awaiting the operation makes the status reflect its outcome;
      // if it fails, the caller gets the error instead of a status.
      await run((args ?? {}) as Arguments);
      return sessions.sessionStatus();
    }),
  );
  return () => {
    for (const remove of removers) remove();
  };
}

function connectionIdIn({ connectionId }: Arguments, operation: string): string {
  if (typeof connectionId === 'string' && connectionId) return connectionId;
  throw new Error(`${operation} requires a connectionId`);
}

/**
 * Builds the target from checked fields only, so that extra arguments of the widget aren't passed
 * on.
 */
function joinTargetIn({ transport, code, endpoint }: Arguments): JoinTarget {
  if (transport !== 'webrtc' || typeof code !== 'string' || !code) {
    throw new Error('remotes.prefetchJoin requires transport "webrtc" and a code');
  }
  // Only `undefined` counts as absent: `null` is rejected as not being a string, while an empty
  // string is kept.
  if (endpoint === undefined) return { code };
  if (typeof endpoint !== 'string') throw new Error('remotes.prefetchJoin endpoint must be a string');
  return { code, endpoint };
}
