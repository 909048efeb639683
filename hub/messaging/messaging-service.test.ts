/*
 * Tests hub and client together: calls, pings, topics, message order, reopening and closing
 * channels, the checks of a handshake, and what may appear in logs. Most tests use a connected
 * pair from the fixture. The handshake test instead feeds single frames into a hub and reads its
 * replies, since a real client wouldn't send malformed requests. A ping is often awaited merely to
 * be sure that earlier messages have been handled.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  type ChannelEncoder,
  InvokeErrorCode,
  type MessageEnvelope,
  MessageTransportDirect,
  MessageType,
  MessagingService,
} from '#hub';
import { connect, createLink, cryptoAdapter, frame, HastyCrypto } from './link.fixture.ts';

afterEach(() => void vi.restoreAllMocks());

test('the hub and a page can call and ping each other over encrypted and unencrypted channels', async () => {
  for (const encryptMessages of [true, false]) {
    const { hub, client, hubSide } = await connect({ encryptMessages });
    // Spied on after connecting, so the handshake isn't recorded, only the messages that follow
    // it.
    const sent = vi.spyOn(hubSide, 'send');
    hub.handle('add', ({ a, b }, meta) => ({ sum: a + b, for: meta.widgetInstanceId }));
    client.handle('greet', (name) => `hello ${name}`);
    expect(await client.invokeHub('add', { a: 1, b: 2 })).toEqual({ sum: 3, for: 'dice-1' });
    expect(await hub.invoke('dice-1', 'greet', 'hub')).toBe('hello hub');
    expect(await client.pingHub()).toBe(true);
    for (const [, { data, secureData }] of sent.mock.calls) {
      // Each message must carry exactly one of the two fields: `secureData` on an encrypted
      // channel, `data` on an unencrypted one.
      expect([data !== undefined, secureData !== undefined]).toEqual([!encryptMessages, encryptMessages]);
    }
  }
});

test('messages are handled in the order in which they were sent, however long their encryption takes', async () => {
  // The adapters wait 32, 24, 16, 8 and then 0 ms, so a later message would overtake an earlier
  // one if nothing kept them in order.
  const { hub, client } = await connect({ cryptoAdapter: new HastyCrypto() }, { cryptoAdapter: new HastyCrypto() });
  const heard: unknown[] = [];
  hub.onMessage('count', ({ data }) => heard.push(data));
  hub.onSubscribe((topic) => heard.push(topic));
  hub.handle('state', () => heard.push('call'));
  for (const count of [1, 2, 3]) void client.sendMessageToHub('count', { count });
  client.subscribe('news', () => {});
  await client.invokeHub('state');
  // A page that subscribes and then asks for the state must not miss a change in between.
  expect(heard).toEqual([{ count: 1 }, { count: 2 }, { count: 3 }, 'news', 'call']);
});

test("a published message reaches the subscribers that the topic's gate admits, except its sender", async () => {
  const { hub, client } = await connect();
  const heard: unknown[] = [];
  const hubHeard: unknown[] = [];
  client.subscribe('news', ({ data }) => heard.push(data));
  hub.subscribe('news', ({ data, from }) => hubHeard.push([data, from]));
  // The hub must know the page's subscription before anything is published, or the test would pass
  // for the wrong reason.
  await client.pingHub();

  client.publish('news', 'news.told', 'by the page');
  await client.pingHub();
  // With `from`, the hub treats the page as the cause, and leaves it out as if it had sent the
  // message itself.
  hub.publish('news', 'news.told', 'caused by the page', { from: 'dice-1' });
  // The gate returns a truthy string instead of `true`, which must not admit the channel. The cast
  // gets this past the type check.
  const openGate = hub.setTopicChannelGate('news', (() => 'truthy') as unknown as () => boolean);
  hub.publish('news', 'news.told', 'not admitted');
  // Calling the returned function removes the gate, so the next message gets through.
  openGate();
  hub.publish('news', 'news.told', 'for the page');
  await client.pingHub();
  expect(heard).toEqual(['for the page']);
  expect(hubHeard[0]).toEqual(['by the page', 'dice-1']);

  await hub.closeChannel('dice-1');
  const seen: unknown[] = [];
  hub.replaySubscriptions((...subscription) => seen.push(subscription));
  // The page's subscription went with its channel. What remains is the hub's own, which is
  // replayed with the topic alone and no channel id.
  expect(seen).toEqual([['news']]);
});

test("removing a handler doesn't remove the one that replaced it", async () => {
  const { hub, client } = await connect();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const handler = () => 'answer';
  const removeFirst = hub.handle('ask', handler);
  // The same function on purpose: a remover that compared functions would delete this second
  // registration too.
  const removeSecond = hub.handle('ask', handler);
  removeFirst();
  expect(await client.invokeHub('ask')).toBe('answer');
  removeSecond();
  await expect(client.invokeHub('ask')).rejects.toMatchObject({ code: InvokeErrorCode.NO_HANDLER, type: 'ask' });
  // Only the second `handle` call met an existing handler.
  expect(warn).toHaveBeenCalledOnce();
});

test('a failed call is rejected with the code and message of its error', async () => {
  const { hub, client } = await connect();
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  hub.handle('fail', () => Promise.reject(new Error('No dice left')));
  // Never settles, so that calls to it end only by timeout or by destroying the client.
  hub.handle('sleep', () => new Promise(() => {}));
  const failure = { name: 'InvokeError', code: InvokeErrorCode.HANDLER_ERROR, message: 'No dice left' };
  await expect(client.invokeHub('fail')).rejects.toMatchObject(failure);
  await expect(client.invokeHub('sleep', {}, { timeout: 5 })).rejects.toThrow('Invoke timeout after 5ms');
  // This channel was never opened, so the call fails without waiting for a timeout.
  await expect(hub.invoke('dice-2', 'any')).rejects.toMatchObject({ code: InvokeErrorCode.CHANNEL_CLOSED });
  const pending = client.invokeHub('sleep');
  client.destroy();
  await expect(pending).rejects.toMatchObject({ code: InvokeErrorCode.SERVICE_DESTROYED });
});

test('falsy payloads arrive as an empty object', async () => {
  const { hub, client } = await connect();
  const heard: unknown[] = [];
  hub.onMessage('any', ({ data }) => heard.push(data));
  // The falsy value itself is lost on the way: a handler can't tell 0 or false from a missing
  // payload.
  for (const payload of [0, false, '', null, undefined]) await client.sendMessageToHub('any', payload);
  await client.pingHub();
  expect(heard).toEqual([{}, {}, {}, {}, {}]);
});

test('a message that is still being decrypted when its channel closes is dropped', async () => {
  const { hub, client } = await connect({ cryptoAdapter: new HastyCrypto() });
  const heard = vi.fn();
  hub.onMessage(heard);
  // Resolves once the message is handed over, while the hub is still held up in its slowed
  // decryption.
  await client.sendMessageToHub('late');
  await hub.closeChannel('dice-1');
  // Longer than the longest delay of 32 ms, so the decryption has ended by the time of the check.
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(heard).not.toHaveBeenCalled();
});

test('opening a channel again keeps its keys and its connection', async () => {
  const { hub, client } = createLink();
  await hub.initialize();
  // The second call starts before the first has finished, and both must lead to the same channel.
  const [first, second] = await Promise.all([hub.openChannel('dice-1'), hub.openChannel('dice-1')]);
  expect(first).toEqual(second);
  await client.initialize(undefined, await first.remoteToken);
  // Opens the channel once more while it is connected. With new keys on the hub's side, the client
  // couldn't answer the ping.
  await hub.openChannel('dice-1');
  expect(await hub.pingChannel('dice-1')).toBe(true);
});

test('a channel closed while it opens stays closed', async () => {
  const { hub } = createLink();
  // Not awaited, so that the channel is closed while it is still opening.
  const opening = hub.openChannel('dice-1');
  await hub.closeChannel('dice-1');
  await expect(opening).rejects.toThrow('closed while');
  await expect(hub.reissueToken('dice-1')).rejects.toThrow('no live auth');
});

/** Creates a hub with two channels, and the other end of its transport without a client. */
async function createBareLink() {
  const [hubSide, peerSide] = MessageTransportDirect.createPair();
  const hub = new MessagingService({ transport: hubSide, cryptoAdapter, debug: true });
  await hub.initialize();
  const token = await (await hub.openChannel('dice-1')).remoteToken;
  const otherToken = await (await hub.openChannel('dice-2')).remoteToken;
  const { publicKey } = await cryptoAdapter.generateEphemeralKeyPair();
  const answers: MessageEnvelope[] = [];
  peerSide.onMessage((answer) => answers.push(answer));
  const ask = async (type: string, fields?: Partial<MessageEnvelope>) => {
    // The list is emptied first, so each call returns only the answers to its own frame: the
    // reason of a rejection, or else the type.
    answers.length = 0;
    await hub.processMessageEvent(frame(type, { source: peerSide, ...fields }));
    return answers.map(({ type, reason }) => reason ?? type);
  };
  return { hub, ask, token, otherToken, publicKey };
}

test('only a page with a valid token of the channel can connect, also repeatedly', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { hub, ask, token, otherToken, publicKey } = await createBareLink();
  const request = MessageType.HandshakeRequest;
  expect(await ask(request, { publicKey })).toEqual(['token-invalid']);
  // The token is valid, but for the other channel.
  expect(await ask(request, { publicKey, token: otherToken })).toEqual(['token-invalid']);
  // Overwrites the end of the token, which belongs to its signature, and leaves the claims as they
  // were.
  expect(await ask(request, { publicKey, token: `${token.slice(0, -8)}AAAAAAAA` })).toEqual(['token-invalid']);
  expect(await ask(request, { publicKey, token, channel: 'dice-3' })).toEqual(['unknown-channel']);
  expect(await ask(MessageType.TokenRequest, { channel: 'dice-3' })).toEqual(['unknown-channel']);
  // Without a public key the request gets no answer at all, not even a rejection.
  expect(await ask(request, { token })).toEqual([]);
  // A response that the hub never requested opens no channel.
  expect(await ask(MessageType.HandshakeResponse, { publicKey })).toEqual([]);
  // Shows that none of the requests so far has opened the channel.
  expect(await hub.sendMessage('dice-1', 'any')).toBe(false);

  expect(await ask(request, { publicKey, token })).toEqual([MessageType.HandshakeResponse]);
  // The same token works again until it expires, so a page can repeat its handshake.
  expect(await ask(request, { publicKey, token })).toEqual([MessageType.HandshakeResponse]);
  expect(await hub.sendMessage('dice-1', 'any')).toBe(true);
  // Moves only `Date` ahead by 62 seconds, after which the token that was just accepted has
  // expired.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 62_000 });
  expect(await ask(request, { publicKey, token })).toEqual(['token-expired']);
  vi.useRealTimers();
  hub.destroy();
});

test('logs never contain tokens, keys or decrypted messages, even in debug mode', async () => {
  const lines: unknown[][] = [];
  for (const level of ['debug', 'log', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...line) => void lines.push(line));
  }
  const { hub, client, clientSide, remoteToken } = await connect({ debug: true }, { debug: true });
  const secret = 'the pupils of class 4b';
  hub.handle('tell', () => secret);
  await client.invokeHub('tell', { secret });
  await client.sendMessageToHub('tell', { secret });
  // The cast reaches the client's internal encoder, which is needed to encrypt text that isn't
  // JSON with the channel's real key.
  const { encoder } = (client as unknown as { channels: Map<string, { encoder: ChannelEncoder }> }).channels.get(
    'dice-1',
  )!;
  // Decrypts correctly but can't be parsed. Errors of `JSON.parse` may quote their input, so
  // logging such an error as it is could reveal the message.
  await hub.processMessageEvent(frame('tell', await encoder.encryptMessage(`{ not JSON: ${secret}`)));
  await hub.processMessageEvent(frame('tell', { data: secret }));
  // The extra character spoils the signature, but the claims are still readable in it, so a log
  // line with this token would be noticed below.
  const token = `${remoteToken}x`;
  await hub.processMessageEvent(frame(MessageType.HandshakeRequest, { token, source: clientSide }));
  await client.processMessageEvent(frame(MessageType.TokenGrant, { token }));
  await hub.closeChannel('dice-1');
  await client.sendMessageToHub('tell', { secret });
  // `JSON.stringify` turns an Error into "{}" and would hide its message, so the stack is searched
  // instead.
  const text = lines.flat().map((value) => (value instanceof Error ? value.stack : JSON.stringify(value)));
  // Without any log lines the checks below would pass without proving anything.
  expect(text.length).toBeGreaterThan(5);
  expect(text.join('\n')).not.toContain(secret);
  // Looks for the middle part of the token, its claims, so that a token logged only in part or
  // with another signature is found too.
  expect(text.join('\n')).not.toContain(remoteToken.split('.')[1]);
  // Confirms that the message that couldn't be parsed was in fact logged, just without its text.
  expect(text.join('\n')).toContain('is not JSON');
});
