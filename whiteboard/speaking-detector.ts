import { Emitter } from '#common';

interface SpeakingEvents {
  speaking: [];
  stopped_speaking: [];
  /** The volume, up to 0 for the loudest sound. Silence is minus infinity. */
  volume_change: [decibels: number];
}

interface SpeakingOptions {
  /** Milliseconds between two measurements. */
  interval: number;
  /** How much the last measurement counts in the next one, from 0 to 1. */
  smoothing: number;
}

/** Somebody is speaking if most of the last measurements are louder than this (decibels). */
const threshold = -50;
const looksToStart = 3;
/** Speaking has ended after this many quiet measurements. It is more than the pauses while talking. */
const looksToStop = 10;

/** Lower frequencies are ignored, because they are the hum of the room. */
const firstTone = 4;

/** Detects when somebody starts and stops speaking. */
export class SpeakingDetector extends Emitter<SpeakingEvents> {
  readonly #analyser: AnalyserNode;
  readonly #source: AudioNode;
  readonly #timer: ReturnType<typeof setInterval>;
  #looks: boolean[] = [];
  #isSpeaking = false;
  #hasStopped = false;

  constructor(source: AudioNode, { interval, smoothing }: SpeakingOptions) {
    super();
    this.#source = source;
    this.#analyser = new AnalyserNode(source.context, { fftSize: 512, smoothingTimeConstant: smoothing });
    source.connect(this.#analyser);
    const tones = new Float32Array(this.#analyser.frequencyBinCount);
    this.#timer = setInterval(() => {
      this.#analyser.getFloatFrequencyData(tones);
      this.#hear(tones.subarray(firstTone).reduce((loudest, tone) => Math.max(loudest, tone), -Infinity));
    }, interval);
  }

  stop(): void {
    if (this.#hasStopped) return;
    this.#hasStopped = true;
    clearInterval(this.#timer);
    this.#source.disconnect(this.#analyser);
  }

  #hear(decibels: number): void {
    this.#looks = [...this.#looks, decibels > threshold].slice(-looksToStop);
    const isLoud = this.#looks.slice(-looksToStart).filter(Boolean).length > looksToStart / 2;
    const isSpeaking = isLoud || (this.#isSpeaking && this.#looks.includes(true));
    this.emit('volume_change', decibels);
    if (isSpeaking === this.#isSpeaking) return;
    this.#isSpeaking = isSpeaking;
    this.emit(isSpeaking ? 'speaking' : 'stopped_speaking');
  }
}
