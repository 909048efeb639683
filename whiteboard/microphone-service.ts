import { clamp } from '#common';
import { SpeakingDetector } from './speaking-detector.ts';
import type { WhiteboardSDK } from './whiteboard-sdk.ts';

/** The range of the meter (decibels). */
const minLevel = -75;
const loudest = -25;

const listening = { interval: 100, smoothing: 0.25 };

/** This bit rate keeps speech clear, even in a full classroom. */
const voice: MediaRecorderOptions = { mimeType: 'audio/webm;codecs=opus', audioBitsPerSecond: 40_000 };

/** The teacher's microphone, for recordings. It is open only while it is needed. */
export class MicrophoneService {
  readonly sdk: WhiteboardSDK;
  /**
   * The browser's permission. Where the browser doesn't tell, it is known only after the first request for the
   * microphone.
   */
  permissionState: PermissionState = 'prompt';
  audioContext: AudioContext | undefined;
  /** Defined while the microphone is open. */
  micGainNode: GainNode | undefined;
  micSourceNode: MediaStreamAudioSourceNode | undefined;
  micStream: MediaStream | undefined;
  micTrack: MediaStreamTrack | undefined;
  micEvents: SpeakingDetector | undefined;
  /** The latest request counts, even if the browser is still asking the user about an earlier one. */
  #isWanted = false;
  #opening: Promise<void> | undefined;
  #isWatching = false;

  constructor(sdk: WhiteboardSDK) {
    this.sdk = sdk;
  }

  /** Watches the permission to use the microphone. */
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

  /** Opens the microphone for the recording. Rejects if the page isn't allowed to use it. */
  async unmute(): Promise<void> {
    this.#isWanted = true;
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

  /** Undefined while the microphone is closed. */
  makeRecorder(): MediaRecorder | undefined {
    return this.micStream && new MediaRecorder(this.micStream, voice);
  }

  getPermissionState(): PermissionState {
    return this.permissionState;
  }

  /** Replaces a microphone that was unplugged by the one that there is now, or by the next one that is plugged in. */
  async #replace(): Promise<void> {
    this.#close();
    this.sdk.internal.wasmInstance?.setMicrophoneTrack(undefined);
    while (this.#isWanted && !this.micStream) {
      const isOtherDevice = new Promise((resolve) =>
        navigator.mediaDevices.addEventListener('devicechange', resolve, { once: true }),
      );
      const stream = await askForMicrophone().catch((error) => console.warn('There is no microphone now:', error));
      if (!stream) {
        await this.sdk.recording.mute();
        await isOtherDevice;
      } else if (this.#isWanted && !this.micStream) this.#setUp(stream);
      else stop(stream);
    }
    if (this.#isWanted) await this.unmute();
  }

  async #open(): Promise<void> {
    let stream: MediaStream;
    try {
      stream = await askForMicrophone();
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
    else stop(stream);
  }

  /** Browsers process only sound that has a destination. So it goes to the loudspeakers, at volume 0. */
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
    this.micTrack?.addEventListener('ended', () => {
      if (this.micStream !== stream) return;
      this.#replace().catch((error) => console.error('The microphone can’t be replaced:', error));
    });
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

function askForMicrophone(): Promise<MediaStream> {
  return navigator.mediaDevices.getUserMedia({
    audio: { echoCancellation: true, noiseSuppression: false, autoGainControl: false },
    video: false,
  });
}

function stop(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** From 0 to 1. */
function volumeOf(decibels: number): number {
  return clamp((Math.floor(decibels) - minLevel) / (loudest - minLevel), 0, 1);
}
