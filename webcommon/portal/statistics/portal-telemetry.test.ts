// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { initMixpanel, portalTelemetry } from './portal-telemetry.ts';

test('a tracker that starts after a teacher has left hears nothing of her', () => {
  const identify = vi.fn();
  const { telemetry } = portalTelemetry;
  telemetry.mixpanelIdentify = identify;
  telemetry.clearUser?.();
  initMixpanel({ initialize: () => {}, track: () => {} });
  expect(identify).not.toHaveBeenCalled();
});
