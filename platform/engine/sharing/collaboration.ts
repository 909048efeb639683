import { type EndReason, maxRoomClients, maxRoomMessageSize, type Point, type RoomClient } from '#common';
import { type Enumeration, enumeration, Handle } from '../api/handle.ts';
import type { Notifications } from '../api/notifications.ts';
import { CollaborationNotification, NotificationDomain } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { CollaborationPermission, CollaborationStopReason, SuspensionReason } from '../vocabulary.ts';
import { SharedProject } from './shared-project.ts';

const all = CollaborationNotification;

export interface EngineClient extends RoomClient {
  readonly isHost: boolean;
}

/** A board that several users share: who is there, who may draw, and the connection to their room. */
export class Collaboration extends Handle {
  readonly limits = { maxClients: maxRoomClients, maxMessageSize: maxRoomMessageSize };
  /** Whether the board or its files are still being sent to the others. */
  isUploading = false;
  readonly isSuspended = false;
  readonly suspensionReason: Enumeration<SuspensionReason> = enumeration(SuspensionReason.NotSuspended);
  isReconnecting = false;
  didDisconnectUnexpectedly = false;
  lastAccessCode: string | undefined;
  lastDisconnectionReason: EndReason | undefined;
  cloudProjectCode: string | undefined;
  /** Called after every change of the connection, before any notification. */
  onConnection: (shared: SharedProject | undefined) => void = () => {};
  readonly #project: Project;
  readonly #notifications: Notifications;
  readonly #address: string;
  #shared: SharedProject | undefined;
  #id = '';
  #code: string | undefined;
  #clients: readonly EngineClient[] = [];

  constructor(project: Project, notifications: Notifications, address: string) {
    super();
    this.#project = project;
    this.#notifications = notifications;
    this.#address = address;
  }

  get isOn(): boolean {
    return this.#shared !== undefined;
  }

  /**
   * Whether this user owns the room. No page is really a server, as the room also exists without it: only the name is
   * that of the interface.
   */
  get isServer(): boolean {
    return this.myClient?.isOwner ?? false;
  }

  get accessCode(): string | undefined {
    return this.#code;
  }

  get roomCode(): string | undefined {
    return this.#code;
  }

  get shouldAttemptReconnecting(): boolean {
    return this.isReconnecting;
  }

  get isHost(): boolean {
    return !this.isOn || this.myClient?.isHost === true;
  }

  get permission(): Enumeration<CollaborationPermission> {
    const defaultPermission = this.isOn ? CollaborationPermission.View : CollaborationPermission.Host;
    return enumeration(this.myClient?.permission ?? defaultPermission);
  }

  get allClients(): readonly EngineClient[] {
    return this.#clients;
  }

  get myClient(): EngineClient | undefined {
    return this.#clients.find(({ id }) => id === this.#id);
  }

  get hostClient(): EngineClient | undefined {
    return this.#clients.find(({ isHost }) => isHost);
  }

  /** Opens a room for this board. */
  startServer(name: string, cloudProjectCode?: string): boolean {
    if (this.isOn) return false;
    this.cloudProjectCode = cloudProjectCode;
    this.#connect(name);
    return true;
  }

  /** Joins a room, whose board replaces this one. Resolves when it has, and rejects if there is no such room. */
  join(code: string, name: string, cloudProjectCode?: string): Promise<void> {
    this.stop(enumeration(CollaborationStopReason.GoingAway));
    this.cloudProjectCode = cloudProjectCode;
    const { room } = this.#connect(name, code);
    return new Promise((resolve, reject) => {
      room.once('board', () => resolve());
      room.once('ended', ({ reason }) => reject(new Error(`The shared board can not be opened: ${reason}`)));
    });
  }

  stop({ value }: Enumeration<CollaborationStopReason>): void {
    if (!this.#shared) return;
    if (value === CollaborationStopReason.GoingAway && this.isHost) this.#shared.room.say({ type: 'end' });
    this.#disconnect();
  }

  /** Asks the host to hand over her role. */
  requestHostPermissionForMe(): void {
    this.#shared?.room.say({ type: 'ask-host' });
  }

  requestHostPermissionFor({ id }: Pick<EngineClient, 'id'>): void {
    this.setPermission({ id }, CollaborationPermission.Host);
  }

  /** Without a client this applies to everybody but the host. */
  setPermission(client: Pick<EngineClient, 'id'> | undefined, permission: CollaborationPermission): void {
    this.#shared?.room.say({ type: 'permit', client: client?.id, permission });
  }

  updateMyClient(name?: string, color?: string): void {
    this.#shared?.room.say({ type: 'me', name, color });
  }

  /** Position of the user's pointer, in slide units. */
  updatePointer(point: Point | undefined): void {
    if (this.#shared) this.#shared.others.ownPointer = point;
  }

  getFollowersFor({ id }: Pick<EngineClient, 'id'>): readonly EngineClient[] {
    return this.#clients.filter((client) => this.#shared?.others.leaderOf(client.id) === id);
  }

  /** Tries at once to reconnect to a lost room. Called when the user is at the board. */
  hurry(): void {
    this.#shared?.room.hurry();
  }

  debug_crashServer(): void {
    this.#shared?.room.startAnew();
  }

  protected override released(): void {
    this.#disconnect();
  }

  #connect(name: string, code?: string): SharedProject {
    const shared = new SharedProject(this.#project, {
      address: this.#address,
      name,
      code,
      onUploading: () => this.#refreshUploading(),
    });
    const { room } = shared;
    this.#shared = shared;
    this.didDisconnectUnexpectedly = false;
    this.isUploading = code === undefined;
    room.on('welcome', (welcome) => {
      this.#id = welcome.id;
      this.#code = welcome.code;
      this.lastAccessCode = welcome.code;
      this.#setReconnecting(false);
      this.#tell(all.DidChangeIsOn);
      this.#refreshUploading();
    });
    room.on('clients', ({ clients }) => {
      const { permission } = this;
      this.#clients = clients.map((client) => ({
        ...client,
        isHost: client.permission === CollaborationPermission.Host,
      }));
      this.#project.isReadonly = this.permission.value === CollaborationPermission.View;
      this.#tell(all.DidChangeClients);
      if (permission.value !== this.permission.value) this.#tell(all.DidChangePermission);
    });
    room.on('lost', () => this.#setReconnecting(true));
    room.on('host-asked', ({ client }) => {
      this.#tellOf(
        all.DidReceiveHostPermissionRequest,
        this.#clients.find(({ id }) => id === client),
      );
    });
    room.on('ended', ({ reason }) => {
      this.lastDisconnectionReason = reason;
      this.didDisconnectUnexpectedly = true;
      this.#disconnect();
    });
    this.onConnection(shared);
    this.#tell(all.DidChangeIsOn, all.DidChangeIsUploading);
    return shared;
  }

  #disconnect(): void {
    const shared = this.#shared;
    if (!shared) return;
    this.#shared = undefined;
    shared.leave();
    this.#code = undefined;
    this.#clients = [];
    this.#project.isReadonly = false;
    this.isUploading = false;
    this.isReconnecting = false;
    this.onConnection(undefined);
    this.#tell(all.DidChangeIsOn, all.DidChangeClients, all.DidChangePermission, all.DidChangeIsReconnecting);
    this.#tell(all.DidChangeIsUploading);
  }

  #refreshUploading(): void {
    const isUploading = this.#shared !== undefined && (this.#code === undefined || this.#shared.isUploading);
    if (isUploading === this.isUploading) return;
    this.isUploading = isUploading;
    this.#tell(all.DidChangeIsUploading);
  }

  #setReconnecting(isReconnecting: boolean): void {
    if (this.isReconnecting === isReconnecting) return;
    this.isReconnecting = isReconnecting;
    this.#tell(all.DidChangeIsReconnecting);
  }

  #tell(...types: number[]): void {
    for (const type of types) this.#tellOf(type);
  }

  #tellOf(type: number, value?: unknown): void {
    this.#notifications.send(NotificationDomain.Collaboration, type, value);
  }
}
