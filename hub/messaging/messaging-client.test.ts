/*
 * Tests the page's side of a channel: renewing subscriptions, replacing expired tokens, retrying,
 * being destroyed midway, and finding the channel again after a reload. Some tests connect a real
 * hub and client within the process. Others put a scripted responder at the hub's end, to control
 * refusals and silence. Where a test must know that the hub has handled earlier messages, it
 * awaits a ping, which is answered after them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  ChannelConnectError,
  channelContextKey,
  type HostPage,
  type MessageEnvelope,
  MessageTransportDirect,
  MessageType,
  MessagingClient,
  WebCryptoAdapter,
} from '#hub';
import { connect, createLink, cryptoAdapter, frame } from './link.fixture.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a subscription made before the channel opens reaches the hub when it opens', async () => {
  const { hub, client } = createLink();
  await hub.initialize();
  const { remoteToken } = await hub.openChannel('dice-1');
  const heard: unknown[] = [];
  client.subscribe('news', ({ data }) => heard.push(data));
  // Subscribed and removed at once, so the topic has no subscribers left when the channel opens,
  // and the hub must never hear of it.
  client.subscribe('forgotten', () => {})();
  const subscribed = vi.fn();
  hub.onSubscribe(subscribed);
  await client.initialize(undefined, await remoteToken);
  await client.pingHub();
  expect(subscribed.mock.calls).toEqual([['news', 'dice-1']]);
  hub.publish('news', 'news.told', 'early bird');
  await client.pingHub();
  expect(heard).toEqual(['early bird']);
});

test('the hub is notified when a topic gets its first subscriber and loses its last one', async () => {
  const { hub, client } = await connect();
  const told: unknown[] = [];
  hub.onSubscribe((topic) => told.push(`+${topic}`));
  hub.onUnsubscribe((topic) => told.push(`-${topic}`));
  const removers = [client.subscribe('news', () => 1), client.subscribe('news', () => 2)];
  removers[0]?.();
  // Calling the same remover twice must count once. Otherwise the count would fall from 2 to 0,
  // and the hub would be told to unsubscribe while the second handler is still there.
  removers[0]?.();
  await client.pingHub();
  expect(told).toEqual(['+news']);
  removers[1]?.();
  await client.pingHub();
  expect(told).toEqual(['+news', '-news']);
});

test('a hub that lost the channel gets the subscriptions again with the next handshake', async () => {
  const { hub, client } = await connect();
  client.subscribe('news', () => {});
  await client.pingHub();
  // Only the hub's end is closed and opened again. The client keeps its own list of topics, from
  // which it subscribes again when the new handshake completes.
  await hub.closeChannel('dice-1');
  const { remoteToken } = await hub.openChannel('dice-1');
  const subscribed = vi.fn();
  hub.onSubscribe(subscribed);
  await client.sendHandshakeRequest('dice-1', await remoteToken);
  await expect.poll(() => subscribed.mock.calls).toEqual([['news', 'dice-1']]);
});

test('a client with an expired token requests a new one before it connects', async () => {
  const { hub, client, clientSide } = createLink();
  await hub.initialize();
  // Only `Date` is faked, so that promises and timers go on as usual. The token is issued 100
  // seconds in the past and has expired once the real clock is back.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 100_000 });
  const token = await (await hub.openChannel('dice-1', { capabilities: ['presenter'] })).remoteToken;
  vi.useRealTimers();
  const sent = vi.spyOn(clientSide, 'send');
  const states: string[] = [];
  client.onConnectionStateChange((state) => states.push(state));
  expect(await client.initialize(undefined, token)).toBe('dice-1');
  // The client sees the expiry by itself, so its first message is the token request and not a
  // handshake that would be refused.
  expect(sent.mock.calls.map(([, { type }]) => type)).toEqual([MessageType.TokenRequest, MessageType.HandshakeRequest]);
  // "connecting" isn't reported, as it is the initial state and only changes are emitted.
  expect([states, client.capabilities]).toEqual([['connected'], ['presenter']]);
});

test('a page generates no keys for signing tokens', async () => {
  const adapter = new WebCryptoAdapter();
  const generate = vi.spyOn(adapter, 'generateJwtKeyPair');
  const { client } = await connect({}, { cryptoAdapter: adapter });
  expect(await client.pingHub()).toBe(true);
  expect(generate).not.toHaveBeenCalled();
});

/** Creates a client whose hub responds as the test says. The client's messages are recorded with their time. */
function createLonelyClient(answer: (asked: MessageEnvelope) => Partial<MessageEnvelope> | undefined) {
  const [hubSide, clientSide] = MessageTransportDirect.createPair();
  const start = Date.now();
  const asked: [type: string, ms: number][] = [];
  // Every answer is a handshake rejection, whatever was asked. If the test returns undefined, the
  // hub stays silent and the client runs into its step timeout.
  hubSide.onMessage((request) => {
    asked.push([request.type, Date.now() - start]);
    const answered = answer(request);
    if (answered) hubSide.send('', frame(MessageType.HandshakeRejected, answered));
  });
  return { client: new MessagingClient({ transport: clientSide, cryptoAdapter }), asked };
}

test('a rejected client retries at growing intervals, and finally fails with the last reason', async () => {
  vi.useFakeTimers();
  const { client, asked } = createLonelyClient(() => ({ reason: 'unknown-channel' }));
  // The error is caught right away, since the promise rejects while the clock is being advanced
  // and nothing else handles it yet.
  const failure = client.initialize(undefined, { channelId: 'dice-1' }).catch((error) => error);
  await vi.advanceTimersByTimeAsync(30_000);
  // The waits are 250, 500, 1000 and 2000 ms, then 4000 ms, which is the maximum. After the
  // attempt at 27750 ms the next one would start at 31750 ms, past the limit of 30000 ms, so the
  // client gives up without waiting.
  expect(asked.map(([, ms]) => ms)).toEqual([0, 250, 750, 1750, 3750, 7750, 11750, 15750, 19750, 23750, 27750]);
  const error = await failure;
  expect(error).toBeInstanceOf(ChannelConnectError);
  expect(error).toMatchObject({
    message: 'Failed to connect channel "dice-1": Handshake rejected for channel "dice-1": unknown-channel',
    reason: 'unknown-channel',
  });
  expect(client.connectionState).toBe('failed');
});

test("a client retries while the hub doesn't respond, until it is destroyed", async () => {
  vi.useFakeTimers();
  const { client, asked } = createLonelyClient(() => undefined);
  const failure = client.initialize(undefined, { channelId: 'dice-1' }).catch((error) => error.message);
  // The first request times out after 2500 ms and the delay is 250 ms, so the second request goes
  // out at exactly 2750 ms.
  await vi.advanceTimersByTimeAsync(2750);
  expect(asked.length).toBe(2);
  // Destroying fails the open request at once, and the loop must not start another attempt.
  client.destroy();
  expect(await failure).toBe('Failed to connect channel "dice-1": Service destroyed');
  await vi.advanceTimersByTimeAsync(30_000);
  expect(asked.length).toBe(2);
});

test('a client that is destroyed while it generates its keys sends nothing', async () => {
  const adapter = new WebCryptoAdapter();
  const { hub, client, clientSide } = createLink({}, { cryptoAdapter: adapter });
  await hub.initialize();
  const { remoteToken } = await hub.openChannel('dice-1');
  const sent = vi.spyOn(clientSide, 'send');
  const { publicKey, keyHandle } = await cryptoAdapter.generateEphemeralKeyPair();
  // Destroys the client in the middle of `initialize`, at a point where it has nothing pending
  // that could be failed. The keys come from the shared adapter, because this method is replaced
  // here.
  vi.spyOn(adapter, 'generateEphemeralKeyPair').mockImplementation(async () => {
    client.destroy();
    return { publicKey, keyHandle };
  });
  await expect(client.initialize(undefined, await remoteToken)).rejects.toThrow('Service destroyed');
  expect(sent).not.toHaveBeenCalled();
});

test('a token in the URL is replaced by the channel id, which the page uses again after a reload', async () => {
  const { hub, client, remoteToken } = await connect();
  // Only the token of this link is needed. The clients below use transports of their own.
  client.destroy();
  const stored = new Map<string, string>();
  const page = (href: string) => {
    const location = { href };
    return {
      location,
      history: { state: null, replaceState: (_state: unknown, _unused: string, url: string) => (location.href = url) },
      sessionStorage: {
        getItem: (key: string) => stored.get(key) ?? null,
        setItem: (key: string, value: string) => stored.set(key, value),
      },
    } satisfies HostPage;
  };
  const first = page(`https://dice.example/start?token=${remoteToken}&a=b#c`);
  expect([MessagingClient.hasToken(first), MessagingClient.hasToken(page('https://dice.example/'))]).toEqual([
    true,
    false,
  ]);

  const transport = () => {
    const [hubSide, clientSide] = MessageTransportDirect.createPair();
    hubSide.onMessage((asked) => {
      // The reason tells the test whether the client sent a token: "binding-mismatch" if it did,
      // "unknown-channel" if not.
      const rejection = { reason: asked.token ? 'binding-mismatch' : 'unknown-channel' };
      hubSide.send('', frame(MessageType.HandshakeRejected, rejection));
    });
    return clientSide;
  };
  // With a limit of 0 the first failure is also the last, so each client makes a single attempt.
  const connectPolicy = { overallTimeoutMs: 0 };
  const opened = new MessagingClient({ transport: transport(), cryptoAdapter, page: first, connectPolicy });
  await expect(opened.initialize()).rejects.toMatchObject({ reason: 'binding-mismatch' });
  // The token is gone from the URL and the channel id is added, while the other parameter and the
  // hash stay.
  expect(first.location.href).toBe('https://dice.example/start?a=b&channel=dice-1#c');
  expect([...stored]).toEqual([
    [channelContextKey('dice-1'), '{"hostDomain":"http://localhost","transportType":"direct"}'],
  ]);
  // The URL has no token any more, so this client can only know the channel from its id there, and
  // begins by asking for a token.
  const reloaded = new MessagingClient({ transport: transport(), cryptoAdapter, page: first, connectPolicy });
  await expect(reloaded.initialize()).rejects.toMatchObject({ reason: 'unknown-channel' });
  expect(reloaded.channelId).toBe('dice-1');
  hub.destroy();
});

test('a client without a token fails to initialize with a clear error', async () => {
  // An empty page offers neither a URL nor storage, and no transport is given, so there is nothing
  // to connect to.
  const client = new MessagingClient({ cryptoAdapter, page: {} });
  await expect(client.initialize()).rejects.toThrow('No token found to initialize client');
  // Initialization failed before the channel id was set, so the call is refused before anything is
  // sent.
  await expect(client.invokeHub('any')).rejects.toThrow('Channel not initialized');
});
