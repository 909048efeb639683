// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { WidgetHubDeskhost } from '#hub/presenter';
import { LauncherHub } from './launcher-hub.ts';

afterEach(() => vi.restoreAllMocks());

test('simultaneous requests share one hub connection, and after a failure the next request connects again', async () => {
  const connect = vi.spyOn(WidgetHubDeskhost.prototype, 'initialize').mockRejectedValueOnce(new Error('no hub'));
  const letGo = vi.spyOn(WidgetHubDeskhost.prototype, 'destroy').mockResolvedValue();
  connect.mockResolvedValue();
  const bridge = { channelId: 'presenter', postMessage() {}, addEventListener: () => () => {} };
  Object.assign(window, { qvnPresenter: bridge });
  const hub = new LauncherHub();
  const answers = await Promise.allSettled([hub.connect(), hub.connect()]);
  expect(answers.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect([connect.mock.calls.length, letGo.mock.calls.length > 0]).toEqual([1, true]);
  const [client, same] = await Promise.all([hub.connect(), hub.connect()]);
  expect(same).toBe(client);
  expect(connect).toHaveBeenCalledTimes(2);
});
