import {
  generateUniversalUniqueId,
  type MessageEnvelope,
  MessageType,
  type MessagingBridge,
  MessagingClient,
  WebCryptoAdapter,
} from '#hub';
import { WidgetHubDeskhost } from '#hub/presenter';
import { SyncedStore, type SyncedStoreOptions, WidgetSDK, WindowPlugin } from '#hub/sdk';
import { decode, encode } from '#platform/shell/wire';
import type { SocketMessage } from './socket-pages.ts';

/** Functions that the tests call in a page, which is the presenter or a widget. */
const tools = {
  presenter: undefined as unknown as WidgetHubDeskhost,
  client: undefined as unknown as MessagingClient,
  requestToken: async () => {
    const { token, reason } = await ask(MessageType.TokenRequest);
    return token ?? reason ?? '';
  },
  /** Returns the reason for which the token was refused, or else the type of the hub's answer. */
  presentToken: async (token: string) => {
    const { publicKey } = await new WebCryptoAdapter().generateEphemeralKeyPair();
    const { type, reason } = await ask(MessageType.HandshakeRequest, { token, publicKey });
    return reason ?? type;
  },
  startWidget,
  widget: undefined as unknown as Widget,
  timeCalls,
};

declare global {
  interface Window {
    hub: typeof tools;
  }
}

const query = new URLSearchParams(location.search);
const channelId = query.get('channel');
const { presenterChannel } = document.documentElement.dataset;
const socket = openSocket(query.get('page') ?? channelId ?? 'presenter');
const messaging = createBridge('widget-message-to-main', 'widget-message-from-main');

Object.assign(window, { hub: tools, qvnMessaging: messaging });
if (channelId) {
  Object.assign(window, { deskhostWidget: { channelId } });
  tools.client = new MessagingClient({ cryptoAdapter: new WebCryptoAdapter(), name: channelId });
} else {
  const bridge = createBridge('presenter-message-to-main', 'presenter-message-from-main');
  Object.assign(window, { qvnPresenter: { ...bridge, channelId: presenterChannel } });
  tools.presenter = new WidgetHubDeskhost();
}

/** Sends a message without the client, and returns the next message from the hub. */
function ask(type: string, fields?: Partial<MessageEnvelope>): Promise<MessageEnvelope> {
  return new Promise((resolve) => {
    const stop = messaging.addEventListener((answer) => {
      stop();
      resolve(answer);
    });
    const frame = { v: 1, id: generateUniversalUniqueId(), ts: Date.now(), type, channel: channelId ?? '', ...fields };
    messaging.postMessage(frame, location.origin);
  });
}

type Shared = { numberOfDice: number; rolls: number[] };

interface Widget {
  sdk: WidgetSDK;
  store: SyncedStore<Shared>;
  windows: WindowPlugin;
}

/** The page as a widget's own script sets it up. */
async function startWidget(options: Partial<SyncedStoreOptions<Shared>> = {}): Promise<Widget> {
  const defaultState = { numberOfDice: 2, rolls: [] };
  const store = new SyncedStore<Shared>({ channel: 'widget-settings:dice', persist: true, defaultState, ...options });
  const windows = new WindowPlugin();
  const sdk = new WidgetSDK({ name: 'Dice', plugins: [store, windows] });
  const ready = new Promise((resolve) => sdk.onReady(resolve));
  await sdk.initialize();
  await ready;
  tools.widget = { sdk, store, windows };
  return tools.widget;
}

/** Milliseconds that a call to the hub and back takes with this many letters: the middle one of many. */
async function timeCalls(letters: number, calls = 300): Promise<number> {
  const payload = 'a'.repeat(letters);
  const times: number[] = [];
  for (let call = 0; call < calls; call += 1) {
    const start = performance.now();
    await tools.client.invokeHub('test.echo', payload);
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[calls >> 1] as number;
}

function createBridge(toMain: string, fromMain: string): MessagingBridge {
  return {
    postMessage: (message, targetOrigin) => socket.send({ channel: toMain, payload: { message, targetOrigin } }),
    addEventListener: (listener) =>
      socket.listen(({ channel, payload }) => {
        if (channel === fromMain) listener((payload as { message: MessageEnvelope }).message);
      }),
  };
}

/** Opens a socket that queues messages until it is connected. */
function openSocket(page: string) {
  const socket = new WebSocket(`ws://${location.host}/${encodeURIComponent(page)}`);
  socket.binaryType = 'arraybuffer';
  const opened = new Promise((resolve) => socket.addEventListener('open', resolve));
  return {
    send(message: SocketMessage): void {
      const encoded = encode(message);
      if (socket.readyState === WebSocket.OPEN) socket.send(encoded);
      else opened.then(() => socket.send(encoded));
    },
    listen(listener: (message: SocketMessage) => void) {
      const receive = ({ data }: MessageEvent<string | ArrayBuffer>) => listener(decode<SocketMessage>(data));
      socket.addEventListener('message', receive);
      return () => socket.removeEventListener('message', receive);
    },
  };
}
