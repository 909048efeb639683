import { expect, test } from 'vitest';
import { createFormatter } from '../../../i18n/create-formatter.ts';
import messages from '../../../i18n/widgets/spotlight/en.json';
import type { SpotlightRemoteState } from '../aperture/spotlight-remote-state.ts';
import { centredSpotlightState } from '../settings/spotlight-settings.ts';
import { spotlightAnnouncementText } from './announcement.ts';

test.each<[Partial<SpotlightRemoteState>, string]>([
  [{}, 'Spotlight in the center. Circle, 200 pixels across.'],
  [{ x: 100 }, 'Spotlight at the middle left. Circle, 200 pixels across. Touching left edge.'],
  [{ shape: 'heart', x: 1800, y: 50 }, 'Spotlight at the top right. Heart, 200 by 200 pixels. Touching top edge.'],
  [
    { shape: 'five-point-star', width: 1920, height: 1080 },
    'Spotlight in the center. Five-point star, 1920 by 1080 pixels. Touching top edge, right edge, bottom edge, and left edge.',
  ],
])('the announcement for screen readers gives position and size of the spot: %o', (change, text) => {
  const state = { ...centredSpotlightState(1920, 1080), ...change };
  expect(spotlightAnnouncementText(state, createFormatter('en', messages))).toBe(text);
});
