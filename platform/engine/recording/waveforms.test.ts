import { expect, test } from 'vitest';
import { audibleRanges } from './audible-ranges.ts';
import { recordingOf } from './recording.fixture.ts';
import { timelineOf } from './timeline.ts';
import { Waveforms } from './waveforms.ts';

test('speech ranges have a short margin, and a sound that isn’t read yet counts as speech', () => {
  const file = 'd41d8cd98f00b204e9800998ecf8427e';
  const timeline = timelineOf(
    recordingOf(300, [], { sounds: { voice: { frame: 0, duration: 300, file, offset: 0 } } }),
  );
  const waveforms = new Waveforms({} as never);
  expect(audibleRanges(timeline, waveforms)).toEqual([{ offset: 0, duration: 300 }]);
  // Ten seconds with speech from the second to the fourth. A second has 48 values and 30 frames.
  waveforms.get = () => Array.from({ length: 480 }, (_, at) => (at >= 96 && at < 192 ? 0.3 * (-1) ** at : 0.002));
  const [stretch, ...others] = audibleRanges(timeline, waveforms);
  expect(others).toEqual([]);
  expect(stretch!.offset).toBeCloseTo(60 - 7.5);
  expect(stretch!.offset + stretch!.duration).toBeCloseTo(120 + 7.5, 0);
});
