// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { telemetry } from './telemetry.ts';

// A bridge left on the page's window would be found before the parent's, so the second test would
// fail without this reset. The spy on `console.error` has to go as well.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const bridge = () => ({ qvnTelemetryApiMethod: vi.fn() });

test("a telemetry record is sent unchanged over the page's own bridge", () => {
  const [own, around] = [bridge(), bridge()];
  vi.stubGlobal('qvnTelemetryApiKey', own);
  vi.stubGlobal('parent', { qvnTelemetryApiKey: around });
  telemetry.addSuperProperty('Signed In', true);
  const record = { $method: 'addSuperProperty', property: 'Signed In', value: true, overwrite: true };
  // Comparing the whole list of calls also proves that the record was sent once.
  expect(own.qvnTelemetryApiMethod.mock.calls).toEqual([[record]]);
  expect(around.qvnTelemetryApiMethod).not.toHaveBeenCalled();
});

test('a framed page without a bridge uses the bridge of its parent page', () => {
  const around = bridge();
  vi.stubGlobal('parent', { qvnTelemetryApiKey: around });
  telemetry.track('Sign in Launched');
  expect(around.qvnTelemetryApiMethod.mock.calls).toEqual([[{ $method: 'track', eventName: 'Sign in Launched' }]]);
});

test('in a frame of another site, a telemetry record is dropped and one error is logged', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Reading a property throws, as it does in a browser for most properties of a window of another
  // origin. The lookup has to catch this and go on as if there were no bridge.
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
