/*
 * Runs the transports against fake hosts and checks which received frames reach the handler, where
 * sent frames go and what is added to them on the way. Most fakes keep the listener that the
 * transport registers in a variable such as `receive`, so that a test can play the host by calling
 * it. Outgoing frames end up in spies or in a fake page's `got` list. The fixture's frames belong
 * to channel `dice-1` unless a test overrides that, which is why the same id is used for binding
 * and registering.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#common';
import {
  createMessageTransport,
  type ExtensionPort,
  type HostPage,
  type HubIpc,
  type HubPage,
  type MessageEnvelope,
  MessageTransportChromeExtension,
  MessageTransportDeskhost,
  MessageTransportDeskhostHub,
  MessageTransportDirect,
  MessageTransportMobileBridge,
  MessageTransportWeb,
  MessageType,
  MessagingService,
  type MobilePage,
} from '#hub';
import { cryptoAdapter, frame } from './link.fixture.ts';

// `console.error` isn't silenced here, so a test that expects errors has to mock it itself.
beforeEach(() => {
  for (const level of ['debug', 'log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
// Runs after failed tests too. Otherwise fake timers would stay on and stall later tests that wait
// for real time.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * A page that records the frames delivered to it. `destroyed` is set before the event goes out, so
 * a listener already sees the final state.
 */
class FakePage extends Emitter<{ destroyed: [] }> implements HubPage {
  readonly got: MessageEnvelope[] = [];
  destroyed = false;

  constructor(readonly id: number) {
    super();
  }

  destroy(): void {
    this.destroyed = true;
    this.emit('destroyed');
  }
}

/**
 * Builds a hub transport on a fake IPC, with two pages. `say` plays a page that sends a frame; it
 * does nothing until the transport has called `listen`, so the tests await `initialize()` first.
 * `events` collects connects as `+id` and disconnects as `-id`, in one list, so that their order
 * can be checked too.
 */
async function createHubTransport() {
  let receive: Parameters<HubIpc['listen']>[1] | undefined;
  const ipc: HubIpc = {
    listen: (_channel, listener) => {
      receive = listener;
      return () => {};
    },
    send: (page, _channel, { message }) => void (page as FakePage).got.push(message),
  };
  const transport = new MessageTransportDeskhostHub({ ipc, inboundChannel: 'in', outboundChannel: 'out' });
  const say = (view: HubPage, message: MessageEnvelope) => receive?.({ view }, { message, targetOrigin: '*' });
  const events: string[] = [];
  transport.onChannelConnect((channelId) => events.push(`+${channelId}`));
  transport.onChannelDisconnect((channelId) => events.push(`-${channelId}`));
  return { transport, say, events, a: new FakePage(1), b: new FakePage(2) };
}

test('the hub accepts messages on a channel only from the page bound to it, except requests to connect', async () => {
  const { transport, say, events, a, b } = await createHubTransport();
  const handled: unknown[] = [];
  await transport.initialize();
  transport.onMessage(({ type, source, origin }) => handled.push([type, (source as FakePage).id, origin]));
  say(a, frame(MessageType.HandshakeRequest));
  // Dropped, because no page is bound yet and this type isn't a request to connect. The handshake
  // request before it got through, but didn't bind the page.
  say(a, frame('not.bound.yet'));
  transport.bindPeer('dice-1', a);
  say(a, frame('any', { source: b, origin: 'https://evil.example' }));
  // Page 2 isn't bound to the channel, so its invocation is dropped, while its token request below
  // still reaches the handler and can be answered with a refusal.
  say(b, frame(MessageType.InvokeRequest));
  say(b, frame(MessageType.TokenRequest));
  expect(handled).toEqual([
    [MessageType.HandshakeRequest, 1, 'http://localhost'],
    ['any', 1, 'http://localhost'],
    [MessageType.TokenRequest, 2, 'http://localhost'],
  ]);
  // One connect is reported, although two pages have sent five frames on the channel and one was
  // bound to it.
  expect(events).toEqual(['+dice-1']);
});

test('connecting and closing pages are reported, except a page that was replaced', async () => {
  const { transport, say, events, a, b } = await createHubTransport();
  await transport.initialize();
  // This frame connects the page to the channel although nothing is bound: being connected and
  // being bound are separate states.
  say(a, frame('any'));
  a.destroy();
  expect([events, transport.hasChannel('dice-1')]).toEqual([['+dice-1', '-dice-1'], false]);
  transport.send('dice-1', frame('any'));
  expect(a.got).toEqual([]);
  // Binding a page that is already destroyed must leave the channel unbound, or it would wait for
  // a page that can't answer.
  transport.bindPeer('dice-1', a);
  expect(transport.verifyPeer('dice-1', frame('any', { source: a }))).toBe('unbound');

  const c = new FakePage(3);
  say(b, frame('any'));
  // Page 3 takes over the channel from page 2 without a second connect event. When page 2 is
  // destroyed afterwards, that must neither report a disconnect nor remove page 3, which still
  // gets the next frame.
  transport.bindPeer('dice-1', c);
  b.destroy();
  expect(events).toEqual(['+dice-1', '-dice-1', '+dice-1']);
  transport.send('dice-1', frame('any'));
  expect(c.got.length).toBe(1);
});

test("a failing connection listener doesn't stop the others", async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { transport, say, a } = await createHubTransport();
  const heard: string[] = [];
  const fail = () => {
    throw new Error('out of order');
  };
  // The failing listener is registered first, so the second one would hear nothing if the error
  // ended the loop. The two entries expected in `heard` are one connect and one disconnect.
  for (const listener of [fail, (channelId: string) => void heard.push(channelId)]) {
    transport.onChannelConnect(listener);
    transport.onChannelDisconnect(listener);
  }
  await transport.initialize();
  say(a, frame('any'));
  a.destroy();
  expect(heard).toEqual(['dice-1', 'dice-1']);
});

test('a rejection is sent only to the rejected page, not to the page bound to the channel', async () => {
  const { transport, say, a, b } = await createHubTransport();
  const hub = new MessagingService({ transport, cryptoAdapter });
  await hub.initialize();
  // The token is a real one for this channel. Page 2 presents it below and is still refused,
  // because the channel is bound to page 1.
  const token = await (await hub.openChannel('dice-1', { encrypted: false })).remoteToken;
  transport.bindPeer('dice-1', a);
  const command = vi.fn();
  hub.handle('command', command);
  say(b, frame(MessageType.TokenRequest));
  say(b, frame(MessageType.HandshakeRequest, { token }));
  say(b, frame(MessageType.InvokeRequest, { cid: 'call', data: { op: 'command' } }));
  // Three frames were sent, but two refusals are expected: the transport drops the invocation
  // without an answer. Polling is needed because the service answers asynchronously, and waiting
  // for the refusals first gives the two negative checks below their meaning.
  await expect.poll(() => b.got.map(({ reason }) => reason)).toEqual(['binding-mismatch', 'binding-mismatch']);
  expect(a.got).toEqual([]);
  expect(command).not.toHaveBeenCalled();
  // The bound page still gets its token, so the refused attempts haven't disturbed the channel.
  say(a, frame(MessageType.TokenRequest));
  await expect.poll(() => a.got.map(({ type }) => type)).toEqual([MessageType.TokenGrant]);
  hub.destroy();
});

test('a page ignores its own messages if they come back within 30 seconds', async () => {
  vi.useFakeTimers();
  let receive: ((frame: MessageEnvelope) => void) | undefined;
  const posted = vi.fn();
  const bridge = {
    postMessage: posted,
    addEventListener: (listener: typeof receive) => {
      receive = listener;
      return () => {};
    },
  };
  const transport = new MessageTransportDeskhost({ bridge });
  const heard = vi.fn();
  transport.onMessage(heard);
  await transport.initialize();
  const own = frame('any');
  transport.send('dice-1', own);
  expect(posted).toHaveBeenCalledWith(
    { ...own, origin: 'http://localhost', source: 'http://localhost' },
    'http://localhost',
  );
  // The frame was sent at 0 s. Its echo at 29 s is ignored and the one at 31 s is delivered, so
  // the 30 seconds count from sending: if the ignored echo had renewed them, they would last until
  // 59 s.
  await vi.advanceTimersByTimeAsync(29_000);
  receive?.(own);
  receive?.({ ...own, id: '' });
  expect(heard).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  receive?.(own);
  expect(heard).toHaveBeenCalledOnce();
  await expect(new MessageTransportDeskhost().initialize()).rejects.toThrow('Deskhost messaging is not available');
});

/**
 * Both windows are shared by the cases below, so the assertions look at the last call and not at
 * the number of calls.
 */
const frameWindow = { postMessage: vi.fn() };
const strangeWindow = { postMessage: vi.fn() };

// The columns after the title are the peer's registered origin, the message's origin, its source
// window, its type and whether the handler gets it.
test.each([
  ['the peer is accepted', 'https://a.example', 'https://a.example', frameWindow, 'any', true],
  ['another origin is ignored', 'https://a.example', 'https://b.example', frameWindow, 'any', false],
  ['another origin is accepted if any is allowed', '*', 'https://b.example', frameWindow, 'any', true],
  ['a file is accepted', 'https://a.example', 'null', frameWindow, 'any', true],
  [
    'another window of the same origin is ignored',
    'https://a.example',
    'https://a.example',
    strangeWindow,
    'any',
    false,
  ],
  [
    'another window is accepted if it requests a token',
    'https://a.example',
    'https://a.example',
    strangeWindow,
    MessageType.TokenRequest,
    true,
  ],
])('a window message from %s', async (_, expected, origin, source, type, heard) => {
  let receive: ((event: { data: unknown; origin: string; source: unknown }) => void) | undefined;
  const page = { addEventListener: (_type: string, listener: unknown) => (receive = listener as typeof receive) };
  const transport = new MessageTransportWeb(page as HostPage);
  const handler = vi.fn();
  transport.onMessage(handler);
  await transport.initialize();
  transport.registerPeer('dice-1', { origin: expected, resolveWindow: () => frameWindow });
  receive?.({ data: frame(type), origin, source });
  expect(handler).toHaveBeenCalledTimes(heard ? 1 : 0);
  const answer = frame('answer');
  // Without a frame to answer, the message goes to the registered window with the registered
  // origin, whoever wrote last.
  transport.send('dice-1', answer);
  expect(frameWindow.postMessage).toHaveBeenLastCalledWith(answer, expected);
  // A dropped message never reached the handler, so there is no frame to answer.
  if (!heard) return;
  transport.send('dice-1', answer, handler.mock.lastCall?.[0]);
  // The answer goes to the window that wrote, even if it isn't the registered peer. `null` is what
  // a file has as its origin and can't be used as a target, so `*` takes its place.
  expect(source.postMessage).toHaveBeenLastCalledWith(answer, origin === 'null' ? '*' : origin);
});

test('on an unbound channel, a window can only send handshake requests', async () => {
  let receive: ((event: { data: unknown; origin: string; source: unknown }) => void) | undefined;
  const page = { addEventListener: (_type: string, listener: unknown) => (receive = listener as typeof receive) };
  const transport = new MessageTransportWeb(page as HostPage);
  const heard: string[] = [];
  transport.onMessage(({ type }) => heard.push(type));
  await transport.initialize();
  const say = (type: string) => receive?.({ data: frame(type), origin: 'https://b.example', source: strangeWindow });
  say(MessageType.InvokeRequest);
  say(MessageType.HandshakeRequest);
  // The same invocation is sent before and after this line. No peer is registered, so `verifyPeer`
  // relies on the binding alone, and its result changes from `unbound` to `verified`.
  transport.bindPeer('dice-1', strangeWindow);
  say(MessageType.InvokeRequest);
  expect(heard).toEqual([MessageType.HandshakeRequest, MessageType.InvokeRequest]);
});

test('messages over an extension port carry bytes as Base64, and leave out the sender object', async () => {
  let receive: ((record: never) => void) | undefined;
  const postMessage = vi.fn();
  const port = {
    postMessage,
    disconnect: () => {},
    onMessage: { addListener: (listener: typeof receive) => (receive = listener), removeListener: () => {} },
    onDisconnect: { addListener: () => {}, removeListener: () => {} },
  } as unknown as ExtensionPort;
  const connect = vi.fn(() => port);
  const transport = new MessageTransportChromeExtension({ runtime: { connect } });
  // The port's name contains the channel id, as in `widget:dice-1`, so the transport can't connect
  // before it knows the channel.
  await expect(transport.initialize()).rejects.toThrow('registerPeer(channelId) must run before initialize()');
  transport.registerPeer('dice-1');
  await transport.initialize();
  expect(connect).toHaveBeenCalledWith({ name: 'widget:dice-1' });
  const heard = vi.fn();
  transport.onMessage(heard);
  // The bytes 1, 2 and 255 become `AQL/` in Base64. The second array checks a much larger payload
  // on the same round trip.
  const sent = frame('any', {
    initVector: new Uint8Array([1, 2, 255]),
    secureData: new Uint8Array(20_000),
    source: 1,
  });
  transport.send('dice-1', sent);
  const record = postMessage.mock.lastCall?.[0];
  expect([record.initVector, 'source' in record]).toEqual(['AQL/', false]);
  // Feeds the sent record back in as if the other end had posted it. The bytes must be arrays
  // again, and the port takes the place of the sender.
  receive?.(record as never);
  expect(heard.mock.lastCall?.[0]).toEqual({ ...sent, source: port, origin: '*' });
});

test("a widget in a mobile app waits up to 5 seconds for the app's messaging object", async () => {
  vi.useFakeTimers();
  const listeners = new Map<string, () => void>();
  // The cast removes `readonly`, so that the test can add `widgetMessaging` later, as the app
  // would.
  const page = (fields: Partial<MobilePage>) =>
    ({
      addEventListener: (type: string, listener: () => void) => void listeners.set(type, listener),
      widgetType: 'dice',
      ...fields,
    }) as { -readonly [Field in keyof MobilePage]: MobilePage[Field] };

  const postMessage = vi.fn();
  const late = page({ widgetInstanceId: 'dice-1' });
  const transport = new MessageTransportMobileBridge(late);
  // Nothing can be posted yet. The call must not throw, and the frame isn't kept for later: the
  // spy sees a single call at the end.
  transport.send('dice-1', frame('too.early'));
  const ready = transport.initialize();
  // The object has to be in place before the event fires, because the event itself carries
  // nothing.
  late.widgetMessaging = { postMessage, addEventListener: () => () => {} };
  listeners.get('widgetMessagingReady')?.();
  await vi.advanceTimersByTimeAsync(10);
  await ready;
  const sent = frame('any');
  transport.send('dice-1', sent);
  const origin = 'mobile-bridge://dice/dice-1';
  expect(postMessage.mock.calls).toEqual([[{ ...sent, origin, source: 'dice-1' }, origin]]);
  expect(MessageTransportMobileBridge.getWidgetInfo(late)).toEqual({
    instanceId: 'dice-1',
    widgetId: '',
    type: 'dice',
  });
  expect(MessageTransportMobileBridge.getWidgetInfo(page({}))).toBeUndefined();

  const never = new MessageTransportMobileBridge(page({})).initialize();
  // The expectation is attached before the clock moves. Otherwise the promise would reject during
  // the advance with nobody handling it, and the run would report an unhandled rejection.
  const failure = expect(never).rejects.toThrow('Widget messaging not available after 5000ms');
  await vi.advanceTimersByTimeAsync(5000);
  await failure;
});

test("a message isn't delivered to a peer that is destroyed meanwhile", async () => {
  const [one, other] = MessageTransportDirect.createPair({ originA: 'a://', originB: 'b://' });
  const heard = vi.fn();
  other.onMessage(heard);
  one.send('dice-1', frame('any', { channel: undefined }));
  // Delivery takes one microtask, so a single turn is enough here. The same delay leaves room for
  // `destroy()` between sending and delivery below.
  await Promise.resolve();
  expect(heard.mock.lastCall?.[0]).toMatchObject({ channel: 'dice-1', origin: 'a://', source: one });
  expect([one.getPeerOrigin(), other.verifyPeer('', heard.mock.lastCall?.[0])]).toEqual(['b://', 'verified']);
  one.send('dice-1', frame('any'));
  other.destroy();
  await Promise.resolve();
  expect(heard).toHaveBeenCalledOnce();
});

// An outcome equal to the type means success; any other is the expected error text. `toString` is
// in the table because plain objects inherit it, so a simple lookup by name could take it for a
// transport.
test.each([
  ['window-message', 'window-message'],
  ['native', 'native'],
  ['direct', 'Direct transports are created in pairs'],
  ['socket', 'Unsupported transport type: socket'],
  ['toString', 'Unsupported transport type: toString'],
])('creating a transport of type "%s": %s', (type, outcome) => {
  const make = () => createMessageTransport(type).type;
  if (outcome === type) expect(make()).toBe(type);
  else expect(make).toThrow(outcome);
});
