/*
 * Runs a RemoteClient against a small imitation of a router, over in-process links and with fake
 * time. Each dial creates a new pair of pipes, keeps the router's end in links and answers the
 * client's Identify frame, unless network.error makes the dial fail. Tests break a link by closing
 * the router's end, let time pass with ticks, and then compare the recorded states or the messages
 * that reached the router. The newest link is the last one in the list, and say uses that one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MessageTransportDirect, MessagingService, WebCryptoAdapter } from '#hub';
import { InProcessPipe } from './in-process-pipe.ts';
import { TerminalDialError } from './link-errors.ts';
import { RemoteClient } from './remote-client.ts';
import { createRemoteEnvelope, isControlFrame, type RemoteEnvelope, RemotesControlType } from './remote-envelope.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Creates a client, and the router's end of each of its links. */
function createClient() {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const links: InProcessPipe[] = [];
  // Collects the frames of all links, so messages from before and after a reconnect end up in one
  // list.
  const got: RemoteEnvelope[] = [];
  const states: string[] = [];
  // While an error is set here, each dial fails with it. Clearing it brings the network back.
  const network = { error: undefined as Error | undefined };
  const say = (type: string, data: Record<string, unknown>) =>
    links.at(-1)?.send(createRemoteEnvelope('system/r/control', type, data));
  const client = new RemoteClient({
    hubId: 'hub-b',
    messaging: new MessagingService({
      cryptoAdapter: new WebCryptoAdapter(),
      transport: MessageTransportDirect.createPair()[0],
    }),
    auth: { kind: 'shared-token', token: 'sesame' },
    getFederatedTopics: () => ['session/chat'],
    getWidgetCapabilities: (channelId) => (channelId === 'able-1' ? ['remotes.session'] : []),
    // Empty parts are left out, so a report without info or reason is just the state.
    onStateChange: (state, info, reason) => states.push([state, info, reason?.kind].filter(Boolean).join(' | ')),
    async dial() {
      if (network.error) throw network.error;
      const [own, routers] = InProcessPipe.createPair();
      links.push(routers);
      // The router answers nothing but Identify. Other control frames, such as subscriptions, are
      // only recorded.
      routers.onFrame((frame) => {
        got.push(frame);
        if (frame.type !== RemotesControlType.Identify) return;
        say(RemotesControlType.Identified, { connectionId: 'conn-1', sessionId: 's-1' });
      });
      return own;
    },
  });
  const publish = (id: string, fields: { topic?: string; channel?: string } = {}) =>
    client.forwardPublish({ v: 1, id, ts: 1, type: 'test.line', topic: 'session/chat', data: {}, ...fields });
  const lines = () => got.filter((frame) => !isControlFrame(frame)).map(({ id, topic }) => `${id} ${topic}`);
  return { client, links, got, states, network, say, publish, lines, warn };
}

const ticks = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

test('a dropped link is reconnected at growing intervals, which start again after a success', async () => {
  const { client, links, states, network } = createClient();
  await client.start();
  network.error = new Error('no route');
  links.at(-1)?.close();
  // The sum ends exactly when retry 6 is due. It fails and schedules retry 7, again after 15
  // seconds, and that one finds the network restored.
  await ticks(500 + 1000 + 2000 + 4000 + 8000 + 15_000);
  network.error = undefined;
  await ticks(15_000);
  links.at(-1)?.close();
  await ticks();
  expect(states).toEqual([
    'connecting | (dial factory)',
    'connected | (dial factory)',
    'reconnecting | retry 1 in 500ms',
    ...[1000, 2000, 4000, 8000, 15_000, 15_000].map(
      (delay, index) => `reconnecting | retry ${index + 2} in ${delay}ms | dial-failed`,
    ),
    'connected | (dial factory)',
    'reconnecting | retry 1 in 500ms',
  ]);
  client.stop();
});

test("a failed first connection isn't retried", async () => {
  const { client, states, network } = createClient();
  network.error = new Error('no route');
  await expect(client.start()).rejects.toThrow('no route');
  await ticks(60_000);
  // The single state is "connecting". The failure is told to the caller of start and not reported
  // as a state.
  expect(states).toHaveLength(1);
});

test.each([
  ['at once', {}, 0, 'detached | session closed by host | session-closed'],
  [
    "if the host doesn't return in time",
    { mayReclaim: true },
    31_000,
    'detached | session closed by host | session-closed',
  ],
])('a client leaves a session that its host ended, %s', async (_, details, after, last) => {
  const { client, states, network, say } = createClient();
  await client.start();
  // The link that exists keeps working, and only new connection attempts fail, so the host can't
  // be reached again.
  network.error = new Error('no route');
  say(RemotesControlType.Error, { code: 'routing.session-closed', message: 'the host ended the session', details });
  // With mayReclaim, retries are due 500, 1500, 3500, 7500, 15,500 and 30,500 ms after the error.
  // The last is past the 30-second grace period, so the client detaches then instead of dialling,
  // and 31 seconds are enough.
  await ticks(after);
  expect([states.at(-1), client.state]).toEqual([last, 'detached']);
});

test("a client that is denied access doesn't try to reconnect", async () => {
  const { client, links, states, network } = createClient();
  await client.start();
  // The first retry, after 500 ms, gets this error. It is terminal, so no second retry follows,
  // and its verdict decides the reason.
  network.error = Object.assign(new TerminalDialError('no'), { verdict: 'denied' });
  links.at(-1)?.close();
  await ticks(60_000);
  expect(states.at(-1)).toBe('detached | no | join-denied');
});

test('messages published before the link opens are queued, and beyond 100 the oldest are dropped', async () => {
  const { client, publish, lines, warn } = createClient();
  // Messages 1 and 2 are pushed out, which leaves 3 to 102. Two overflows give one warning.
  for (let count = 1; count <= 102; count++) publish(String(count));
  publish('local', { topic: 'local/chat' });
  await client.start();
  await ticks();
  // The topics contain the session id, which wasn't known when the messages were published, so
  // they are translated later. The "local/chat" message isn't sent at all.
  expect(lines()).toEqual(Array.from({ length: 100 }, (_, index) => `${index + 3} session/s-1/chat`));
  expect(warn.mock.calls).toEqual([['widget-remote: pre-open outbox exceeded 100 frames; dropping oldest']]);
});

test('only widgets with a session capability can publish to the session', async () => {
  const { client, publish, lines, warn } = createClient();
  await client.start();
  publish('1', { channel: 'unable-1' });
  publish('2', { channel: 'unable-1' });
  publish('3', { channel: 'able-1' });
  publish('4');
  publish('5', { channel: 'unable-1', topic: 'news' });
  await ticks();
  // Message 4 has no channel and needs no capability. Message 5 comes from a widget without the
  // capability, but "news" isn't a session topic.
  expect(lines()).toEqual(['3 session/s-1/chat', '4 session/s-1/chat', '5 news']);
  // Messages 1 and 2 were both held back, but a channel is warned about only once.
  expect(warn).toHaveBeenCalledOnce();
});
