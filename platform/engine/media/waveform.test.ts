import { expect, test } from 'vitest';
import { waveformOf } from './waveform.ts';

test('a waveform has the mean of all channels at every thousandth sample', () => {
  const left = new Float32Array(120_000).fill(1);
  left[1000] = 0;
  const waveform = waveformOf([left, new Float32Array(120_000)]);
  expect([waveform.length, waveform[0], waveform[1], waveform[2]]).toEqual([120, 0.5, 0, 0.5]);
});
