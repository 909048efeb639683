import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Mp3Encoder } from '@breezystack/lamejs';
import { project } from './setup.mjs';

/** Plays the sounds of the micro-apps and writes them down: `node tools/sounds.mjs`. */

const RATE = 44100;

/** Always the same noise, so that a new run changes only what was changed here. */
let state = 5;
const noise = () => {
  state = (state * 16807) % 2147483647;
  return (2 * state) / 2147483647 - 1;
};

/** A sound as a list of notes: when each begins, in seconds, and what plays it. */
function play(seconds, notes) {
  const samples = new Float32Array(Math.round(seconds * RATE));
  for (const [start, instrument] of notes) {
    const first = Math.round(start * RATE);
    for (let at = 0; first + at < samples.length; at += 1) samples[first + at] += instrument(at / RATE);
  }
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  const fade = 0.02 * RATE;
  return samples.map((sample, at) => (0.85 * sample * Math.min(1, (samples.length - at) / fade)) / loudest);
}

const sine = (frequency, time) => Math.sin(2 * Math.PI * frequency * time);
const decay = (time, length) => Math.exp(-time / length);

/** A leather tongue against a peg. */
const click =
  (pitch, volume = 1) =>
  (time) =>
    time > 0.05
      ? 0
      : volume *
        (decay(time, 0.006) * (sine(pitch, time) + 0.5 * sine(pitch * 2.7, time)) +
          0.5 * decay(time, 0.0015) * noise());

const bell =
  (frequency, length, volume = 1) =>
  (time) =>
    volume *
    decay(time, length) *
    Math.min(1, time * 400) *
    (sine(frequency, time) +
      0.4 * decay(time, length / 3) * sine(frequency * 2.76, time) +
      0.2 * sine(frequency * 2, time));

const brass =
  (frequency, length, volume = 1) =>
  (time) => {
    if (time > length) return 0;
    const shape = Math.min(1, time * 30) * Math.min(1, (length - time) * 12);
    const waves = [1, 2, 3, 4, 5, 6].map((part) => sine(frequency * part, time + 0.0004 * sine(5, time)) / part ** 1.2);
    return volume * shape * waves.reduce((sum, wave) => sum + wave, 0);
  };

/** A plucked string, whose overtones fade first. */
const string =
  (frequency, length, volume = 1) =>
  (time) =>
    volume *
    Math.min(1, time * 600) *
    [1, 2, 3, 4, 5].reduce(
      (sum, part) => sum + (decay(time, length / part) * sine(frequency * part, time)) / part ** 1.4,
      0,
    );

const drum = (pitch, volume = 1) => {
  let snare = 0;
  return (time) => {
    if (time > 0.4) return 0;
    snare = 0.5 * snare + 0.5 * noise();
    return volume * (decay(time, 0.07) * sine(pitch * (1 + decay(time, 0.02)), time) + 0.9 * decay(time, 0.05) * snare);
  };
};

const cymbal = (length, volume = 1) => {
  let before = 0;
  return (time) => {
    const now = noise();
    const high = now - before;
    before = now;
    return volume * decay(time, length) * high;
  };
};

/** A voice of a crowd: noise through a filter that opens and closes. */
const voice = (frequency, length, volume = 1) => {
  let [low, band] = [0, 0];
  return (time) => {
    if (time > length) return 0;
    const shape = Math.sin((Math.PI * time) / length) ** 0.6;
    const glide = frequency * (1 + 0.25 * Math.sin((Math.PI * time) / length));
    const source = 0.7 * (((glide * time) % 1) * 2 - 1) + 0.5 * noise();
    // A resonance near 900 Hz makes an "a" of it.
    low += 0.13 * band;
    band += 0.13 * (source - low - 0.35 * band);
    return volume * shape * band;
  };
};

const series = (count, note) => Array.from({ length: count }, (_, at) => note(at));

const spinner = {
  /** Runs on while the wheel is fast. */
  spinner_rotation_tick: () =>
    play(
      4,
      series(72, (at) => [at / 18, click(1500 + 60 * noise(), 0.8 + 0.2 * noise())]),
    ),
  /** Its last ticks, each a little later than the one before. */
  tick: () =>
    play(
      1.05,
      series(9, (at) => [0.045 * at + 0.0095 * at ** 2, click(1450 - 25 * at, 1 - 0.05 * at)]),
    ),
  celebrate: () =>
    play(2.8, [
      ...[392, 523.25, 659.25].map((frequency, at) => [0.14 * at, brass(frequency, 0.16)]),
      ...[523.25, 659.25, 783.99, 1046.5].map((frequency) => [0.45, brass(frequency, 1.5, 0.6)]),
      ...series(10, (at) => [
        0.6 + 0.13 * at,
        bell([1567.98, 2093, 2637.02][at % 3] * (at > 5 ? 1.335 : 1), 0.5, 0.35),
      ]),
      [0.45, cymbal(0.7, 0.25)],
    ]),
  drums: () =>
    play(3, [
      ...series(46, (at) => [0.045 * at, drum(190, 0.25 + at / 60)]),
      [2.12, drum(95, 2.4)],
      [2.12, cymbal(0.35, 1.1)],
    ]),
  cheer: () =>
    play(3.4, [
      ...series(34, (at) => [
        0.5 * Math.abs(noise()),
        voice(190 + 170 * Math.abs(noise()), 2 + Math.abs(noise()), 0.6 + at / 80),
      ]),
      ...series(110, () => [0.2 + 2.7 * Math.abs(noise()), click(900 + 500 * noise(), 0.9)]),
      ...series(3, (at) => [
        0.5 + 0.6 * at,
        (time) => (time < 0.45 ? 0.9 * Math.sin((Math.PI * time) / 0.45) * sine(1500 + 900 * time, time) : 0),
      ]),
    ]),
};

/** The countdown lets its sounds be heard for three seconds. */
const timer = {
  alarm_bell: () =>
    play(
      3,
      series(36, (at) => [0.07 * at + (at < 18 ? 0 : 0.35), bell(at % 2 ? 1480 : 1397, 0.22, 0.8)]),
    ),
  harp: () =>
    play(3.2, [
      ...[261.63, 329.63, 392, 493.88, 587.33, 659.25, 783.99, 987.77, 1174.66, 1318.51].map((frequency, at) => [
        0.075 * at,
        string(frequency, 1.1, 0.7),
      ]),
      ...[261.63, 523.25, 783.99, 1046.5, 1567.98].map((frequency, at) => [1 + 0.04 * at, string(frequency, 1.6)]),
    ]),
  music_box: () =>
    play(3.2, [
      ...[1046.5, 1318.51, 1567.98, 1318.51, 1760, 1567.98, 1318.51, 1174.66, 1318.51, 2093].map((frequency, at) => [
        0.21 * at,
        bell(frequency, 0.5, 0.8),
      ]),
      ...[523.25, 698.46, 659.25].map((frequency, at) => [0.84 * at, bell(frequency, 0.9, 0.5)]),
    ]),
  'beep-stopwatch': () => play(0.09, [[0, click(1900)]]),
};

for (const [app, sounds] of Object.entries({ spinner, timer })) {
  for (const [name, make] of Object.entries(sounds)) {
    const encoder = new Mp3Encoder(1, RATE, 96);
    const samples = Int16Array.from(make(), (sample) => Math.round(sample * 32767));
    const parts = [encoder.encodeBuffer(samples), encoder.flush()];
    writeFileSync(
      join(project, `${app}/public/assets/sounds/${name}.mp3`),
      Buffer.concat(parts.map((part) => Buffer.from(part))),
    );
  }
}
