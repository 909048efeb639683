import { Handle } from '../api/handle.ts';
import type { Notifications } from '../api/notifications.ts';
import { NotificationDomain, VoiceChatNotification } from '../notification-types.ts';
import type { Collaboration, EngineClient } from './collaboration.ts';
import type { SharedProject } from './shared-project.ts';

const all = VoiceChatNotification;

/** Messages that two pages exchange through the room, to connect directly. */
interface Signal {
  /** The call that this belongs to. */
  readonly call?: string;
  readonly description?: RTCSessionDescriptionInit;
  readonly candidate?: RTCIceCandidateInit;
  /** Sent by a page that has started to listen, and may have missed a call. */
  readonly isReady?: boolean;
}

interface Peer {
  readonly call: string | undefined;
  readonly connection: RTCPeerConnection;
  readonly audio: HTMLAudioElement;
}

/**
 * Voice chat for the users of a shared board. Voices are sent directly from page to page; the room only helps them
 * connect.
 */
export class VoiceChat extends Handle {
  readonly #notifications: Notifications;
  readonly #collaboration: Collaboration;
  readonly #peers = new Map<string, Peer>();
  #shared: SharedProject | undefined;
  #isEnabled = false;
  #isMuted = false;
  /** The microphone. This is set as soon as it is requested. */
  #microphone: Promise<MediaStream | undefined> | undefined;
  /** Signals are taken one after the other, because an answer or a way to the other page needs the call before it. */
  #turn: Promise<unknown> = Promise.resolve();

  constructor(notifications: Notifications, collaboration: Collaboration) {
    super();
    this.#notifications = notifications;
    this.#collaboration = collaboration;
  }

  /** Called only when the connection to the room changes. */
  connect(shared: SharedProject | undefined): void {
    this.#shared = shared;
    if (!shared) {
      this.isEnabled = false;
      return;
    }
    shared.room.on('signal', ({ from, data }) => {
      this.#turn = this.#turn
        .then(() => this.#hear(from, data as Signal))
        .catch((error) => console.warn('Two voices did not find each other:', error));
    });
    shared.room.on('clients', () => this.#followClients());
    shared.room.on('mute', () => {
      this.mute(true);
      this.#tell(all.WasMuted);
    });
  }

  get isEnabled(): boolean {
    return this.#isEnabled;
  }

  set isEnabled(isEnabled: boolean) {
    if (isEnabled === this.#isEnabled) return;
    this.#isEnabled = isEnabled;
    if (isEnabled) this.#open();
    else this.#close();
    this.#tellRoom();
    this.#tell(all.DidChangeIsEnabled);
  }

  get isMuted(): boolean {
    return this.#isMuted;
  }

  mute(isMuted: boolean): void {
    if (isMuted === this.#isMuted) return;
    this.#isMuted = isMuted;
    this.#microphone?.then((stream) => this.#setTracks(stream));
    this.#tellRoom();
    this.#tell(all.DidChangeIsMuted);
  }

  isEveryoneMuted(clients: readonly EngineClient[]): boolean {
    return clients.every(({ audioEnabled }) => !audioEnabled);
  }

  muteEveryone(clients: readonly EngineClient[]): void {
    this.#shared?.room.say({ type: 'mute', clients: clients.map(({ id }) => id) });
  }

  protected override released(): void {
    this.#close();
  }

  #open(): void {
    const asked = navigator.mediaDevices.getUserMedia({ audio: { echoCancellation: true } }).catch((error) => {
      console.warn('The microphone can not be used:', error);
      // Users can listen without a microphone.
      this.mute(true);
      return undefined;
    });
    this.#microphone = asked;
    asked.then((stream) => {
      // If the voice chat was switched off while the browser still asked, close the microphone.
      if (this.#microphone !== asked) for (const track of stream?.getTracks() ?? []) track.stop();
      else {
        this.#setTracks(stream);
        this.#followClients();
        this.#askForCalls();
      }
    });
  }

  #close(): void {
    const microphone = this.#microphone;
    this.#microphone = undefined;
    microphone?.then((stream) => {
      for (const track of stream?.getTracks() ?? []) track.stop();
    });
    for (const id of [...this.#peers.keys()]) this.#drop(id);
  }

  #setTracks(stream: MediaStream | undefined): void {
    for (const track of stream?.getAudioTracks() ?? []) track.enabled = !this.#isMuted;
  }

  /**
   * Connects to all other users. Of each two, the one with the smaller id calls, so that they never call each other at
   * once.
   */
  #followClients(): void {
    const { allClients, myClient } = this.#collaboration;
    for (const id of [...this.#peers.keys()]) if (!allClients.some((client) => client.id === id)) this.#drop(id);
    if (!this.#isEnabled || !myClient) return;
    for (const { id } of allClients) {
      if (myClient.id < id && !this.#peers.has(id)) {
        this.#call(id).catch((error) => console.warn('A participant could not be called:', error));
      }
    }
  }

  /** Asks for calls that may have come before this page listened. */
  #askForCalls(): void {
    const { allClients, myClient } = this.#collaboration;
    for (const { id } of allClients) if (myClient && id < myClient.id) this.#signal(id, { isReady: true });
  }

  async #call(id: string): Promise<void> {
    const peer = await this.#connect(id, crypto.randomUUID());
    if (peer) await this.#describe(id, peer);
  }

  async #hear(from: string, { call, description, candidate, isReady }: Signal): Promise<void> {
    if (!this.#isEnabled) return;
    if (isReady) {
      this.#drop(from);
      this.#followClients();
      return;
    }
    if (description?.type === 'offer') {
      this.#drop(from);
      const peer = await this.#connect(from, call);
      if (!peer) return;
      await peer.connection.setRemoteDescription(description);
      await this.#describe(from, peer);
      return;
    }
    const peer = this.#peers.get(from);
    // Answers to an earlier call may come when the next one has begun.
    if (peer?.call !== call) return;
    if (description) await peer?.connection.setRemoteDescription(description);
    else if (candidate) await peer?.connection.addIceCandidate(candidate);
  }

  /** Tells the other page how this one can be reached. */
  async #describe(id: string, { call, connection }: Peer): Promise<void> {
    await connection.setLocalDescription();
    this.#signal(id, { call, description: connection.localDescription ?? undefined });
  }

  /** Resolves to undefined if another call has begun while the microphone was opening. */
  async #connect(id: string, call: string | undefined): Promise<Peer | undefined> {
    const connection = new RTCPeerConnection();
    const peer: Peer = { call, connection, audio: new Audio() };
    this.#peers.set(id, peer);
    connection.addEventListener('icecandidate', ({ candidate }) => {
      if (candidate) this.#signal(id, { call, candidate: candidate.toJSON() });
    });
    connection.addEventListener('track', ({ streams }) => {
      peer.audio.srcObject = streams[0] ?? null;
      peer.audio.play().catch((error) => console.warn('A voice can not be played:', error));
    });
    connection.addEventListener('connectionstatechange', () => {
      if (connection.connectionState !== 'failed' || this.#peers.get(id) !== peer) return;
      this.#drop(id);
      this.#followClients();
    });
    const stream = await this.#microphone;
    if (this.#peers.get(id) !== peer) return undefined;
    const [track] = stream?.getAudioTracks() ?? [];
    if (stream && track) connection.addTrack(track, stream);
    else connection.addTransceiver('audio', { direction: 'recvonly' });
    return peer;
  }

  #drop(id: string): void {
    const peer = this.#peers.get(id);
    this.#peers.delete(id);
    peer?.connection.close();
    if (peer) peer.audio.srcObject = null;
  }

  #signal(to: string, data: Signal): void {
    this.#shared?.room.say({ type: 'signal', to, data });
  }

  #tellRoom(): void {
    this.#shared?.room.say({ type: 'me', audioEnabled: this.#isEnabled && !this.#isMuted });
  }

  #tell(type: number): void {
    this.#notifications.send(NotificationDomain.VoiceChat, type);
  }
}
