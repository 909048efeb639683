/*
 * Exercises the manager through whole sessions: hosting, joining, rejection, cancelling and
 * brokered connections. Most tests build hubs with the fixture and compare the snapshot after each
 * step, because a failed call must also leave the right mode and reason behind. The broker is
 * replaced by one that joins hubs through in-process pipes, so its test needs no network. The last
 * test checks the choice of a host's address on its own.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#common';
import { createOneShotDial, InProcessPipe } from './in-process-pipe.ts';
import type { PeerConnection, PeerListener } from './peer-connection.ts';
import { lanAddress } from './server-ws-peer-transport.ts';
import { createHub, host } from './session.fixture.ts';

/** Creates a broker that connects hubs in this process. */
function createBroker() {
  const events = new Emitter<{ accept: [connection: PeerConnection] }>();
  const listener: PeerListener = {
    address: 'broker://room',
    // `on` returns the remover that the router calls when it stops, so a stopped router no longer
    // hears of new joins.
    onAccept: (handler) => events.on('accept', handler),
    close: vi.fn(),
    pendingJoins: () => [{ connectionId: 'join-1' }],
    // Any other id yields false, which the manager must turn into an error.
    approveJoin: (connectionId) => connectionId === 'join-1',
  };
  const close = vi.fn();
  return {
    listener,
    close,
    host: async () => ({ listen: async () => listener, code: 'room-7', close }),
    join: async () => {
      // One end goes to the listening router, the other becomes the joining hub's dial.
      const [own, routers] = InProcessPipe.createPair();
      events.emit('accept', routers);
      return createOneShotDial(own);
    },
  };
}

test('a host takes part in its own session until it leaves', async () => {
  const { remotes } = createHub('hub-a');
  expect(remotes.sessionSnapshot()).toMatchObject({ mode: 'local', state: 'idle', peerHubIds: [] });
  // Compared with `toEqual`, so an unexpected field with a value would fail the test. The host
  // counts itself among its peers.
  expect(await remotes.hostSession({ code: 'sesame' })).toEqual({
    mode: 'hosting',
    state: 'connected',
    selfHubId: 'hub-a',
    transports: { host: ['ws'], join: ['ws'] },
    sessionId: expect.stringMatching(/^s-[0-9a-f]{8}$/),
    address: expect.stringMatching(/^ws:\/\/[\d.]+:\d+$/),
    peerHubIds: ['hub-a'],
    routerHubId: 'hub-a',
    pipeCharacteristics: { transport: 'ws', sharesControlPlane: true, maxFrameBytes: 65_536 },
    peers: [{ hubId: 'hub-a' }],
  });
  // The refused second attempt must leave the running session as it is, which the disconnect then
  // ends.
  await expect(remotes.hostSession({ code: 'sesame' })).rejects.toThrow('already listening');
  remotes.disconnect();
  expect(remotes.sessionSnapshot()).toMatchObject({ mode: 'local', state: 'idle', peerHubIds: [] });
});

test('a rejected hub must disconnect before it can join again', async () => {
  const { remotes } = createHub('hub-b');
  const url = await host(createHub('hub-a'));
  await expect(remotes.joinSession({ url, code: 'simsala' })).rejects.toThrow(
    'widget-remote: identify rejected (auth.invalid-token): invalid token',
  );
  const rejected = { mode: 'joined', state: 'rejected', reason: { kind: 'auth-rejected', code: 'auth.invalid-token' } };
  expect(remotes.sessionSnapshot()).toMatchObject(rejected);
  // A rejected link still counts as a client, so even the right code is refused until
  // `disconnect()` removes it.
  await expect(remotes.joinSession({ url, code: 'sesame' })).rejects.toThrow('already connected');
  remotes.disconnect();
  expect(await remotes.joinSession({ url, code: 'sesame' })).toMatchObject({ mode: 'joined', state: 'connected' });
});

// Each row gives the arguments, a part of the message and the kind of reason, which the snapshot
// still has to show after the call has failed.
test.each([
  ['no code', { url: 'ws://127.0.0.1:1' }, 'remotes.join requires a url and a code', 'invalid-request'],
  [
    'an unsupported scheme',
    { url: 'http://127.0.0.1:1', code: 'a' },
    'is not a ws:// or wss:// URL',
    'invalid-request',
  ],
  ['no host there', { url: 'ws://127.0.0.1:1', code: 'a' }, 'failed to connect to ws://127.0.0.1:1', 'dial-failed'],
  ['no broker', { transport: 'webrtc', code: 'a' }, 'not composed to join webrtc sessions', 'not-composed'],
])('joining with %s fails with a clear reason', async (_, args, message, kind) => {
  const { remotes } = createHub('hub-b');
  await expect(remotes.joinSession(args)).rejects.toThrow(message);
  expect(remotes.sessionSnapshot()).toMatchObject({ mode: 'local', reason: { kind } });
});

test('hosting can be cancelled while it starts, and then started again', async () => {
  const { remotes } = createHub('hub-a');
  const hosting = remotes.hostSession({ code: 'sesame' });
  // Called before the hosting promise is awaited, so it hits a start that is still under way. The
  // reason checked below must therefore be recorded after `disconnect()` has cleared the old one.
  remotes.disconnect();
  await expect(hosting).rejects.toThrow('hosting was torn down while it was being established');
  expect(remotes.sessionSnapshot()).toMatchObject({ mode: 'local', reason: { kind: 'listen-failed' } });
  expect(await remotes.hostSession({ code: 'sesame' })).toMatchObject({ mode: 'hosting', state: 'connected' });
});

test('hubs without an address can connect through a broker', async () => {
  const broker = createBroker();
  const [teacher, pupil] = ['hub-a', 'hub-b'].map((hubId) => createHub(hubId, { connectionBroker: broker }));
  const status = await teacher?.remotes.hostSession({ transport: 'webrtc' });
  expect(status).toMatchObject({ state: 'connected', connectionBroker: { code: 'room-7' }, peerHubIds: ['hub-a'] });
  await pupil?.remotes.joinSession({ transport: 'webrtc', code: 'room-7' });
  // No waiting is needed here: the router enters a member before it answers the identify frame.
  expect(teacher?.remotes.roster.members).toEqual(['hub-a', 'hub-b']);
  await teacher?.remotes.approveJoin('join-1');
  await expect(teacher?.remotes.approveJoin('join-2')).rejects.toThrow('the join request is no longer pending');

  teacher?.remotes.disconnect();
  expect(broker.close).toHaveBeenCalledOnce();
  // The pupil learns of the end through its pipe, so its state is polled, for at most ten seconds.
  await vi.waitUntil(() => pupil?.remotes.connectionState === 'detached', 10_000);
});

test.each([
  ['a network card with a common name', { docker0: '172.17.0.1', wlan0: '192.168.0.7' }, '192.168.0.7'],
  ['any other network card', { bridge: '172.17.0.1' }, '172.17.0.1'],
  ['the loopback interface if there is no card', {}, '127.0.0.1'],
])("a host's address is that of %s", (_, cards, expected) => {
  // Each card gets the same external IPv4 data, so that just its name and address can decide.
  const info = { family: 'IPv4', internal: false, netmask: '', mac: '', cidr: null } as const;
  const interfaces = Object.entries(cards).map(([name, address]) => [name, [{ ...info, address }]]);
  expect(lanAddress(Object.fromEntries(interfaces))).toBe(expected);
});
