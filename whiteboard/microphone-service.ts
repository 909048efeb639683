import { clamp } from '#common';
import { SpeakingDetector } from './speaking-detector.ts';
import type { WhiteboardSDK } from './whiteboard-sdk.ts';

/** From the quietest level that the meter shows to the loudest (decibels). */
const quietest = -75;
const loudest = -25;

const listening = { interval: 100, smoothing: 0.25 };

/** Enough for speech that is clear in a full classroom. */
const voice: MediaRecorderOptions = { mimeType: 'audio/webm;codecs=opus', audioBitsPerSecond: 40_000 };

/** The teacher's microphone, for recordings. It is open only as long as somebody wants it to be. */
export class MicrophoneService {
  readonly sdk: WhiteboardSDK;
  /** What the browser says of the permission, or what the service learns when it asks for the microphone. */
  permissionState: PermissionState = 'prompt';
  audioContext: AudioContext | undefined;
  /** These are there while the microphone is open. */
  micGainNode: GainNode | undefined;
  micSourceNode: MediaStreamAudioSourceNode | undefined;
  micStream: MediaStream | undefined;
  micTrack: MediaStreamTrack | undefined;
  micEvents: SpeakingDetector | undefined;
  /** The last wish counts, also when the browser has asked the user for a while. */
  #isWanted = false;
  #opening: Promise<void> | undefined;
  #isWatching = false;

  constructor(sdk: WhiteboardSDK) {
    this.sdk = sdk;
  }

  /** Follows what the user allows the page. */
  async initialize(): Promise<void> {
    if (this.#isWatching) return;
    this.#isWatching = true;
    try {
      const status = await navigator.permissions.query({ name: 'microphone' });
      this.#apply(status.state);
      status.addEventListener('change', () => this.#apply(status.state));
    } catch (error) {
      this.#isWatching = false;
      console.warn(`Failed to query microphone permissions (${(error as Error).message})`);
    }
  }

  /** Opens the microphone for the recording. Fails when the page may not use it. */
  async unmute(): Promise<void> {
    this.#isWanted = true;
    // One that was pulled out is gone for good.
    if (this.micTrack?.readyState === 'ended') this.#close();
    if (!this.micStream) {
      this.#opening ??= this.#open();
      await this.#opening;
    }
    if (!this.#isWanted) return;
    this.sdk.internal.wasmInstance?.setMicrophoneTrack(this.micTrack);
    await this.sdk.recording.unmute();
  }

  async mute(): Promise<void> {
    this.#isWanted = false;
    this.#close();
    this.sdk.internal.wasmInstance?.setMicrophoneTrack(undefined);
    await this.sdk.recording.mute();
  }

  /** Nothing while the microphone is closed. */
  makeRecorder(): MediaRecorder | undefined {
    return this.micStream && new MediaRecorder(this.micStream, voice);
  }

  getPermissionState(): PermissionState {
    return this.permissionState;
  }

  async #open(): Promise<void> {
    let stream: MediaStream;
    try {
      stream = await navigator.mediaDevices.getUserMedia({
        audio: { echoCancellation: true, noiseSuppression: false, autoGainControl: false },
        video: false,
      });
    } catch (error) {
      console.warn('The microphone can’t be used:', error);
      this.#opening = undefined;
      this.#isWanted = false;
      this.#apply('denied');
      throw new Error('Must grant microphone permission to unmute.', { cause: error });
    }
    this.#opening = undefined;
    this.#apply('granted');
    if (this.#isWanted) this.#setUp(stream);
    else for (const track of stream.getTracks()) track.stop();
  }

  /** A sound that leads nowhere would stand still: it goes to the loudspeakers, where nobody hears it. */
  #setUp(stream: MediaStream): void {
    this.audioContext ??= new AudioContext();
    this.micGainNode = new GainNode(this.audioContext, { gain: 0 });
    this.micGainNode.connect(this.audioContext.destination);
    this.micSourceNode = new MediaStreamAudioSourceNode(this.audioContext, { mediaStream: stream });
    this.micSourceNode.connect(this.micGainNode);
    this.micStream = stream;
    this.micTrack = stream.getAudioTracks()[0];
    const { recording } = this.sdk;
    const detector = new SpeakingDetector(this.micSourceNode, listening);
    detector.on('speaking', () => recording.setUserSpeaking(true));
    detector.on('stopped_speaking', () => recording.setUserSpeaking(false));
    detector.on('volume_change', (level) => recording.setMicrophoneVolume(volumeOf(level)));
    this.micEvents = detector;
    this.micTrack?.addEventListener('ended', () => detector.stop());
  }

  #close(): void {
    this.micEvents?.stop();
    for (const track of this.micStream?.getTracks() ?? []) track.stop();
    this.micSourceNode?.disconnect();
    this.micGainNode?.disconnect();
    this.micEvents = undefined;
    this.micTrack = undefined;
    this.micStream = undefined;
    this.micSourceNode = undefined;
    this.micGainNode = undefined;
  }

  #apply(state: PermissionState): void {
    const before = this.permissionState;
    if (state === before) return;
    console.info(`Microphone permission changed to "${state}"`);
    this.permissionState = state;
    if (before !== 'granted') return;
    this.mute().catch((error) => console.error('The microphone can’t be muted:', error));
  }
}

/** From 0 to 1. */
function volumeOf(decibels: number): number {
  return clamp((Math.floor(decibels) - quietest) / (loudest - quietest), 0, 1);
}
