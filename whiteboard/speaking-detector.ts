import { Emitter } from '#common';

interface SpeakingEvents {
  speaking: [];
  stopped_speaking: [];
  /** How loud it is, in decibels: 0 is the loudest, and silence has no end. */
  volume_change: [decibels: number];
}

interface SpeakingOptions {
  /** Milliseconds between two looks at the sound. */
  interval: number;
  /** How much of the last look goes into the next one, from 0 to 1. */
  smoothing: number;
}

/** Somebody speaks when it is louder than this (decibels), for most of the last looks. */
const threshold = -50;
const looksToStart = 3;
/** She has stopped after so many quiet looks: nobody talks without a pause. */
const looksToStop = 10;

/** The lowest tones are the hum of the room. */
const firstTone = 4;

/** Listens to a sound for somebody who speaks. */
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
