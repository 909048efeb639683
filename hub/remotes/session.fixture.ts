/*
 * Sets up hubs and raw WebSocket peers for the session tests, and offers ways to wait for them
 * without fixed delays. Hubs and peers register their own cleanup with the running test, so they
 * must be created inside one. A typical test creates hubs, starts listening with `host`, joins the
 * others and calls `settled` before it publishes.
 */
import { once } from 'node:events';
import { onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { MessageTransportDirect, MessagingService, WebCryptoAdapter } from '#hub';
import { RemotesManager, type RemotesManagerOptions, ServerWsPeerTransport } from '#hub/remotes';
import { createRemoteEnvelope, type RemoteEnvelope, RemotesControlType } from './remote-envelope.ts';

const cryptoAdapter = new WebCryptoAdapter();

/** Creates the part of a hub that connects to other hubs. */
export function createHub(hubId: string, options: Partial<RemotesManagerOptions> = {}) {
  // Only one end of the transport pair is kept, so the hub's messages reach other hubs through the
  // remotes alone.
  const messaging = new MessagingService({ cryptoAdapter, transport: MessageTransportDirect.createPair()[0] });
  const remotes = new RemotesManager(messaging, {
    hub: { hubId, widgets: { getCapabilities: () => undefined } },
    listenTransport: () => new ServerWsPeerTransport(),
    ...options,
  });
  remotes.initialize();
  onTestFinished(() => remotes.destroy());
  /** Collects the messages of a topic. */
  const hear = (topic: string) => {
    // The same array is returned at once and filled later, so a test can keep it and compare it at
    // the end.
    const heard: unknown[] = [];
    messaging.subscribe(topic, ({ data }) => heard.push(data));
    return heard;
  };
  return { hubId, messaging, remotes, hear };
}

export type TestHub = ReturnType<typeof createHub>;

export async function host(hub: TestHub): Promise<string> {
  const { address = '' } = await hub.remotes.hostSession({ code: 'sesame' });
  return address.replace(/\/\/.*:/, '//127.0.0.1:');
}

/** Resolves when the hub next changes to a state, however briefly. */
export function comesTo({ remotes }: TestHub, state: string): Promise<void> {
  // The current state isn't looked at, so this must be called before the action that causes the
  // change.
  return new Promise((resolve) => {
    const remove = remotes.onConnectionChange((change) => {
      if (change.state !== state) return;
      remove();
      resolve();
    });
  });
}

/** Waits until the host knows the subscriptions of each hub: frames of a link are handled in order. */
export async function settled(...hubs: TestHub[]): Promise<void> {
  for (const { messaging } of hubs) {
    // A new random topic for each hub keeps probes of an earlier round from being counted.
    const echo = `probe/${Math.random()}`;
    const heard = hubs.map((hub) => hub.hear(echo));
    // The probe is published again on each attempt, because one sent before the subscriptions are
    // known may not reach everyone. The error makes `waitFor` try again.
    await vi.waitFor(() => {
      messaging.publish(echo, 'test.probe');
      if (heard.some(({ length }) => length === 0)) throw new Error('still on its way');
    }, 10_000);
  }
}

/** Connects a peer that can send anything. */
export async function connectStranger(url: string) {
  const socket = new WebSocket(url);
  const frames: RemoteEnvelope[] = [];
  socket.on('message', (data) => frames.push(JSON.parse(String(data))));
  // Listens before anything is sent, so that a quick rejection by the host isn't missed.
  const closed = once(socket, 'close');
  await once(socket, 'open');
  onTestFinished(() => socket.terminate());
  const send = (frame: unknown) => socket.send(JSON.stringify(frame));
  const control = (type: string, data: Record<string, unknown>) =>
    send(createRemoteEnvelope('system/router/control', type, data));
  return {
    frames,
    closed,
    send,
    control,
    identify: (hubId: unknown, auth: unknown) => control(RemotesControlType.Identify, { hubId, auth }),
    errors: () => frames.filter(({ type }) => type === RemotesControlType.Error).map(({ data }) => data),
    // Finds the first frame of this type, even one that came earlier, so a second call for the
    // same type returns the same frame.
    next: (type: string) => vi.waitUntil(() => frames.find((frame) => frame.type === type), 10_000),
  };
}
