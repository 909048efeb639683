// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { telemetry } from './telemetry.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const bridge = () => ({ qvnTelemetryApiMethod: vi.fn() });

test('a record goes over the page’s own bridge, unchanged', () => {
  const [own, around] = [bridge(), bridge()];
  vi.stubGlobal('qvnTelemetryApiKey', own);
  vi.stubGlobal('parent', { qvnTelemetryApiKey: around });
  telemetry.addSuperProperty('Signed In', true);
  const record = { $method: 'addSuperProperty', property: 'Signed In', value: true, overwrite: true };
  expect(own.qvnTelemetryApiMethod.mock.calls).toEqual([[record]]);
  expect(around.qvnTelemetryApiMethod).not.toHaveBeenCalled();
});

test('a framed page without one uses that of the page around it', () => {
  const around = bridge();
  vi.stubGlobal('parent', { qvnTelemetryApiKey: around });
  telemetry.track('Sign in Launched');
  expect(around.qvnTelemetryApiMethod.mock.calls).toEqual([[{ $method: 'track', eventName: 'Sign in Launched' }]]);
});

test('a page in a stranger’s frame loses the record with one line in the log', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const stranger = new Proxy(
    {},
    {
      get: () => {
        throw new DOMException('Blocked', 'SecurityError');
      },
    },
  );
  vi.stubGlobal('parent', stranger);
  telemetry.setUserId();
  expect(log.mock.calls).toEqual([[expect.stringContaining('TelemetryGenerator: ')]]);
});
