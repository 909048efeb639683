// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { initMixpanel, portalTelemetry } from './portal-telemetry.ts';

test('a tracker that starts after the sign-out doesn’t learn the teacher’s identity', () => {
  const identify = vi.fn();
  const { telemetry } = portalTelemetry;
  telemetry.mixpanelIdentify = identify;
  // `clearUser` removes the handler from the tracker that is still in place, which is where
  // `initMixpanel` looks for one to call.
  telemetry.clearUser?.();
  initMixpanel({ initialize: () => {}, track: () => {} });
  expect(identify).not.toHaveBeenCalled();
});
