import {
  type Collaboration,
  CollaborationNotification,
  CollaborationPermission,
  CollaborationStopReason,
  type EngineClient,
  NotificationDomain,
  SuspensionReason,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { type Field, fieldsOf, type StateOf } from './fields.ts';

/** After this time everything is read again, even if the start has failed. */
const START_REFRESH = 2000;

const { mirror, mirrorChoice } = fieldsOf<ProjectContext, Collaboration>((context) => context.collaboration);

type Clients = readonly EngineClient[];

/** Undefined at first, so the host is told of the list with the first state. */
const allClients: Field<ProjectContext, Clients> = {
  ...mirror('allClients', []),
  initial: undefined as unknown as Clients,
};

const muted = (others: boolean): Field<ProjectContext, boolean> => ({
  read: ({ collaboration }) => {
    const { allClients: clients = [], myClient } = collaboration ?? {};
    return clients.every(({ id, audioEnabled }) => !audioEnabled || (others && id === myClient?.id));
  },
  fallback: true,
  initial: false,
});

const fields = {
  isOn: mirror('isOn', false),
  isServer: mirror('isServer', false),
  accessCode: mirror('accessCode', undefined),
  roomCode: mirror('roomCode', undefined),
  cloudProjectCode: mirror('cloudProjectCode', undefined),
  lastAccessCode: mirror('lastAccessCode', undefined),
  lastDisconnectionReason: mirror('lastDisconnectionReason', undefined),
  shouldAttemptReconnecting: mirror('shouldAttemptReconnecting', false),
  didDisconnectUnexpectedly: mirror('didDisconnectUnexpectedly', false),
  isUploading: mirror('isUploading', false),
  limits: mirror('limits', undefined as unknown as Collaboration['limits']),
  isSuspended: mirror('isSuspended', false as Collaboration['isSuspended']),
  suspensionReason: mirrorChoice('suspensionReason', SuspensionReason.Unknown as SuspensionReason),
  isHost: mirror('isHost', true),
  permission: mirrorChoice('permission', CollaborationPermission.Host as CollaborationPermission),
  isReconnecting: mirror('isReconnecting', false),
  allClients,
  myClient: mirror('myClient', undefined),
  hostClient: mirror('hostClient', undefined),
  allClientsMuted: muted(false),
  allOtherClientsMuted: muted(true),
};

export type CollaborationState = StateOf<typeof fields>;
export const defaultCollaborationState: Readonly<CollaborationState> = initialStateOf(fields);

const connection = ['isServer', 'accessCode', 'roomCode', 'cloudProjectCode', 'lastAccessCode'] as const;
const disconnection = ['lastDisconnectionReason', 'shouldAttemptReconnecting', 'didDisconnectUnexpectedly'] as const;
const role = ['isHost', 'permission'] as const;
const people = ['allClients', 'myClient', 'hostClient', 'allClientsMuted', 'allOtherClientsMuted'] as const;

const CollaborationFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Collaboration]: {
    [CollaborationNotification.DidChangeIsOn]: ['isOn', ...connection, ...disconnection, ...role],
    [CollaborationNotification.DidChangeIsReconnecting]: ['isReconnecting'],
    [CollaborationNotification.DidChangeIsSuspended]: ['isSuspended', 'suspensionReason'],
    [CollaborationNotification.DidChangePermission]: role,
    [CollaborationNotification.DidChangeIsUploading]: ['isUploading'],
    [CollaborationNotification.DidChangeLimits]: ['limits'],
    [CollaborationNotification.DidChangeClients]: [...people, 'accessCode'],
  },
});

type Parameters<Name extends keyof Collaboration> = Collaboration[Name] extends (...args: infer Args) => unknown
  ? Args
  : never;

/** Shares the board among several people. */
export class CollaborationModule extends CollaborationFields {
  startServer(...args: Parameters<'startServer'>): boolean {
    setTimeout(() => this.store?.reset(), START_REFRESH);
    return this.context?.collaboration?.startServer(...args) ?? false;
  }

  stop(reason: CollaborationStopReason = CollaborationStopReason.GoingAway): void {
    this.context?.collaboration?.stop({ value: reason });
  }

  requestHostPermissionForMe(): void {
    this.context?.collaboration?.requestHostPermissionForMe();
  }

  requestHostPermissionFor(...args: Parameters<'requestHostPermissionFor'>): void {
    this.context?.collaboration?.requestHostPermissionFor(...args);
  }

  /** Sets whether a client may draw or only look. Without a client it applies to everybody but the host. */
  setPermission(...args: Parameters<'setPermission'>): void {
    this.context?.collaboration?.setPermission(...args);
  }

  updateMyClient(...args: Parameters<'updateMyClient'>): void {
    this.context?.collaboration?.updateMyClient(...args);
  }

  updatePointer(...args: Parameters<'updatePointer'>): void {
    this.context?.collaboration?.updatePointer(...args);
  }

  getFollowersFor(...args: Parameters<'getFollowersFor'>): Clients {
    return this.context?.collaboration?.getFollowersFor(...args) ?? [];
  }

  getClientById(id: string): EngineClient | undefined {
    return this.allClients.find((client) => client.id === id);
  }

  debug_crashServer(): void {
    this.context?.collaboration?.debug_crashServer();
  }
}
