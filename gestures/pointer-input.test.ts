// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { parsePointerInput, tiltToAltitudeAzimuth } from '#gestures';

const { PI } = Math;

// A tilt of 30 degrees along one axis leaves 90 - 30 = 60 degrees of altitude, or PI / 3. At 45
// degrees on both, each tangent is 1, so the altitude is atan(1 / sqrt(2)). Azimuths aren't
// normalized: they run from -PI / 2 to below 3 * PI / 2.
test.each([
  ['upright', [0, 0], [PI / 2, 0]],
  ['to the right', [30, 0], [PI / 3, 0]],
  ['to the left', [-30, 0], [PI / 3, PI]],
  ['away', [0, -30], [PI / 3, -PI / 2]],
  ['right and near', [45, 45], [Math.atan(Math.SQRT1_2), PI / 4]],
  ['left and near', [-45, 45], [Math.atan(Math.SQRT1_2), (3 * PI) / 4]],
  ['left and away', [-45, -45], [Math.atan(Math.SQRT1_2), (5 * PI) / 4]],
  ['right and away', [45, -45], [Math.atan(Math.SQRT1_2), -PI / 4]],
])('a pen tilted %s has the correct altitude and azimuth', (_, [tiltX, tiltY], [altitude, azimuth]) => {
  const { altitudeAngle, azimuthAngle } = tiltToAltitudeAzimuth(tiltX, tiltY);
  expect(altitudeAngle).toBeCloseTo(altitude!);
  expect(azimuthAngle).toBeCloseTo(azimuth!);
});

test('a pen that reports no orientation has no force', () => {
  const parse = (pen: Partial<PointerEvent>) =>
    parsePointerInput({ type: 'pointermove', pointerType: 'pen', pressure: 0.75, ...pen } as PointerEvent, {
      includeStylusProperties: true,
    });
  // The pressure alone isn't enough, because force is added only along with an orientation.
  expect(parse({})).not.toHaveProperty('force');
  // A pressure of 0.75 becomes 2 * 0.75 - 1 = 0.5.
  expect(parse({ tiltX: 0, tiltY: 0 })).toMatchObject({ force: 0.5, altitudeAngle: PI / 2, azimuthAngle: 0 });
  // Reported angles take precedence over the tilt.
  expect(parse({ altitudeAngle: 1, azimuthAngle: 0, tiltX: 9, tiltY: 9 })).toMatchObject({
    altitudeAngle: 1,
    azimuthUnitVector: { x: 1, y: 0 },
  });
});
