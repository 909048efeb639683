/*
 * Tests sessions from end to end: hubs and raw peers talk over WebSocket connections, and the
 * results are read from what each side heard. The tests cover delivery, recovery from broken
 * links, byte lanes, claims to a hub id and the filtering of frames. Many check that something did
 * not arrive; for that they send a later marker or probe over the same link and wait for it, since
 * frames of a link are handled in order. Subscriptions must be known to the host before a message
 * is published, which is what `settled` is for.
 */
import { expect, test, vi } from 'vitest';
import { ServerWsPeerTransport } from '#hub/remotes';
import { createCable } from './cable.fixture.ts';
import { type RemoteEnvelope, RemotesControlType } from './remote-envelope.ts';
import { comesTo, connectStranger, createHub, host, settled } from './session.fixture.ts';

/**
 * Has the same token as the code under which `host` opens its session, for tests that pass a
 * credential directly.
 */
const code = { kind: 'shared-token', token: 'sesame' };

test('a message on a session topic reaches each hub of the session once, a local one only its own hub', async () => {
  const [teacher, pupil, other] = [createHub('hub-a'), createHub('hub-b'), createHub('hub-c')];
  const hubs = [teacher, pupil, other];
  const heard = hubs.map((hub) => hub.hear('session/chat'));
  const local = hubs.map((hub) => hub.hear('local/chat'));
  const url = await host(teacher);
  for (const hub of [pupil, other]) await hub.remotes.joinSession({ url, code: 'sesame' });
  // Otherwise the messages could overtake the subscriptions of the other hubs and be missed.
  await settled(...hubs);

  pupil.messaging.publish('local/chat', 'chat.line', { text: 'psst' });
  pupil.messaging.publish('session/chat', 'chat.line', { text: 'hello' });
  // The second round of probes follows the messages. Once it is through, a local message that had
  // leaked would have been heard too.
  await settled(...hubs);
  expect(heard).toEqual([[{ text: 'hello' }], [{ text: 'hello' }], [{ text: 'hello' }]]);
  expect(local).toEqual([[], [{ text: 'psst' }], []]);
  // The roster of a joined hub leaves out the hub itself, whereas the host's own roster, checked
  // in later tests, includes the host.
  expect(pupil.remotes.roster).toEqual({ members: ['hub-a', 'hub-c'], routerHubId: 'hub-a' });
});

test('no message is lost or repeated when a link breaks', async () => {
  const [teacher, pupil] = [createHub('hub-a'), createHub('hub-b')];
  const heard = { teacher: teacher.hear('session/up'), pupil: pupil.hear('session/down') };
  // The pupil connects through a cable instead of directly, so that the test can disturb the link.
  const cable = await createCable(await host(teacher));
  await pupil.remotes.connect({ url: cable.url, auth: code, reconnect: { minDelayMs: 20 } });
  await settled(teacher, pupil);

  let sent = 0;
  const speak = () => {
    for (let count = 0; count < 5; count++) {
      sent += 1;
      pupil.messaging.publish('session/up', 'test.line', { line: sent });
      teacher.messaging.publish('session/down', 'test.line', { line: sent });
    }
  };
  const pause = () => new Promise((resolve) => setTimeout(resolve, 5));
  // If only one direction fails, the frames have arrived, but the confirmation is missing.
  for (const ways of [['up'], ['down'], ['up', 'down']] as const) {
    speak();
    cable.swallow(...ways);
    speak();
    await pause();
    // Both waits start before the cut, because `comesTo` sees only changes that happen after it is
    // called.
    const [lost, back] = [comesTo(pupil, 'reconnecting'), comesTo(pupil, 'connected')];
    cable.cut();
    // Covers the time in which the link is cut but the pupil may not have noticed. The next calls
    // cover the time after the loss is known and the time after the return.
    speak();
    await lost;
    speak();
    await back;
    speak();
  }
  await settled(teacher, pupil);
  // The comparison is exact, so a missing, repeated or swapped line fails the test.
  const all = Array.from({ length: sent }, (_, index) => ({ line: index + 1 }));
  expect(heard.teacher).toEqual(all);
  expect(heard.pupil).toEqual(all);
});

test('messages published while the link is down arrive after it reconnects', async () => {
  const [teacher, pupil] = [createHub('hub-a'), createHub('hub-b')];
  const heard = teacher.hear('session/board');
  const cable = await createCable(await host(teacher));
  await pupil.remotes.joinSession({ url: cable.url, code: 'sesame' });
  // Waiting for this state makes sure that the strokes are published while the pupil knows the
  // link is down.
  const lost = comesTo(pupil, 'reconnecting');
  cable.cut();
  await lost;
  const strokes = Array.from({ length: 500 }, (_, stroke) => ({ stroke }));
  for (const stroke of strokes) pupil.messaging.publish('session/board', 'board.stroke', stroke);
  // Waits for the number of strokes first; the exact comparison then also shows whether their
  // order was kept.
  await vi.waitUntil(() => heard.length >= strokes.length, 10_000);
  expect(heard).toEqual(strokes);
});

test('a hub reconnects when the host stops responding', async () => {
  const [teacher, pupil] = [createHub('hub-a'), createHub('hub-b')];
  const cable = await createCable(await host(teacher));
  // A custom `dial` lets the test set a short ping interval, so that silence is noticed soon.
  const dial = () => new ServerWsPeerTransport().connect(cable.url, { pingIntervalMs: 200 });
  await pupil.remotes.connect({ dial, auth: code, reconnect: { minDelayMs: 20 } });
  const [lost, back] = [comesTo(pupil, 'reconnecting'), comesTo(pupil, 'connected')];
  cable.swallow('up', 'down');
  // The loss is awaited before the cable is cut, so the silence alone has to cause it. The cut
  // comes afterwards, to let the new connection through.
  await lost;
  cable.cut();
  await back;
});

test('a hub that leaves and joins again gets no messages sent in between', async () => {
  const [teacher, pupil] = [createHub('hub-a'), createHub('hub-b')];
  const heard = pupil.hear('session/chat');
  const url = await host(teacher);
  await pupil.remotes.joinSession({ url, code: 'sesame' });
  await settled(teacher, pupil);
  pupil.remotes.disconnect();
  // Waits until only the host is left in the roster. A message sent sooner could still go to the
  // old membership.
  await vi.waitUntil(() => teacher.remotes.roster.members.length === 1, 10_000);
  teacher.messaging.publish('session/chat', 'chat.line', { text: 'between ourselves' });
  await pupil.remotes.joinSession({ url, code: 'sesame' });
  // The probes come after the rejoin, so a message kept for the pupil would have arrived by now.
  await settled(teacher, pupil);
  expect(heard).toEqual([]);
});

test('a lane carries messages of up to 65,530 bytes in both directions', async () => {
  const [teacher, pupil] = [createHub('hub-a'), createHub('hub-b')];
  await pupil.remotes.joinSession({ url: await host(teacher), code: 'sesame' });
  // Both calls start before either is awaited, so opening and accepting can proceed side by side.
  const [near, far] = await Promise.all([
    teacher.remotes.pipes.open('hub-b', 'pictures'),
    pupil.remotes.pipes.accept('hub-a', 'pictures'),
  ]);
  // The pattern repeats every 251 bytes, so content shifted by a block of 256 bytes would differ.
  const bytes = Uint8Array.from({ length: 65_530 }, (_, index) => index % 251);
  for (const [from, to] of [
    [near, far],
    [far, near],
  ]) {
    // The handler is set before sending, so that the message can't arrive unheard.
    const came = new Promise<Uint8Array>((resolve) => to?.onMessage(resolve));
    from?.send(bytes);
    expect(Buffer.compare(await came, bytes)).toBe(0);
  }
  // One byte over the limit is refused at the sender, in the call itself.
  expect(() => near?.send(new Uint8Array(65_531))).toThrow('is 65531 bytes; this lane carries at most 65530');

  const ended = new Promise<void>((resolve) => far?.onClose(resolve));
  near?.close();
  await ended;
  // Closing one end also ends the other, which then refuses to send.
  expect(() => far?.send(bytes)).toThrow('byte lane "pictures" is not open');
});

test("a hub can't join with the host's id, and a newer connection with the same id replaces the older one", async () => {
  const teacher = createHub('hub-a');
  const url = await host(teacher);
  const impostor = await connectStranger(url);
  // The code is correct, so the hub id is the only ground for the refusal.
  impostor.identify('hub-a', code);
  await impostor.closed;
  expect(impostor.errors()).toEqual([{ code: 'auth.unauthorized', message: 'hub id "hub-a" belongs to the host' }]);
  expect(teacher.remotes).toMatchObject({ connectionState: 'connected', roster: { members: ['hub-a'] } });

  const older = await connectStranger(url);
  older.identify('hub-b', code);
  // The older connection must be identified first, or there would be no claim for the newer one to
  // replace.
  await older.next(RemotesControlType.Identified);
  const newer = await connectStranger(url);
  newer.identify('hub-b', code);
  await older.closed;
  expect(older.errors()).toEqual([
    { code: 'routing.superseded', message: 'a newer connection claimed hub id "hub-b"' },
  ]);
  // The id appears once, and the closing of the older connection hasn't removed the newer one.
  expect(teacher.remotes.roster.members).toEqual(['hub-a', 'hub-b']);
});

// The columns are the case's name, hub id, credential, expected error code and expected message.
// The last two messages match those of `SharedTokenAuthPolicy`: `{ kind: 'key' }` has no usable
// token, while `simsala` is a token it doesn't know.
test.each([
  ['no hub id', '', code, 'protocol.invalid-envelope', 'malformed identify payload'],
  ['no credentials', 'hub-b', undefined, 'protocol.invalid-envelope', 'malformed identify payload'],
  [
    'unsupported credentials',
    'hub-b',
    { kind: 'key' },
    'auth.invalid-token',
    'unsupported or missing auth credentials',
  ],
  ['a wrong code', 'hub-b', { ...code, token: 'simsala' }, 'auth.invalid-token', 'invalid token'],
])("a hub can't join with %s", async (_, hubId, auth, errorCode, message) => {
  const stranger = await connectStranger(await host(createHub('hub-a')));
  stranger.identify(hubId, auth);
  await stranger.closed;
  expect(stranger.errors()).toEqual([{ code: errorCode, message }]);
});

test('a hub accepts only valid messages on topics that have a subscriber', async () => {
  const teacher = createHub('hub-a');
  const passed: string[] = [];
  teacher.messaging.onPublish(({ topic, type }) => passed.push(`${topic} ${type}`));
  const removeSubscription = teacher.messaging.subscribe('news', () => {});
  // This topic serves as a marker: when its message arrives, the frames sent before it have been
  // handled.
  const last = teacher.hear('last');
  const stranger = await connectStranger(await host(teacher));
  // Gives a valid frame with a new id, so that a case differs only in the fields it overrides and
  // isn't taken for a repeat.
  const frame = (fields: Partial<RemoteEnvelope>) => ({
    ...{ v: 1, id: String(Math.random()), ts: 1, type: 'test.line', topic: 'news', from: 'hub-b', data: {} },
    ...fields,
  });
  // Sent before identification, so it must neither reach the messages nor add an error to the
  // expected list.
  stranger.send(frame({ type: 'before.identify' }));
  stranger.identify('hub-b', code);
  await stranger.next(RemotesControlType.Identified);

  // The same object is sent twice and so has the same id. Of the four frames below, only its first
  // copy may pass; the other three are dropped without an error.
  const twice = frame({});
  for (const sent of [twice, twice, frame({ type: 'qvn.v1.channelClosing' }), frame({ topic: 'session/s-0/news' })]) {
    stranger.send(sent);
  }
  // Unlike the frames above, this one and the next are answered with errors, in the order of
  // sending.
  stranger.send(frame({ v: 2, cid: 'c-1' }));
  stranger.send(frame({ from: 'hub-a' }));
  stranger.send(frame({ topic: 'last' }));
  await vi.waitUntil(() => last.length === 1, 10_000);
  expect(passed).toEqual(['news test.line', 'last test.line']);
  expect(stranger.errors()).toEqual([
    { code: 'protocol.invalid-envelope', message: 'malformed application frame' },
    { code: 'routing.from-mismatch', message: 'frame.from "hub-a" does not match the authenticated hub id' },
  ]);

  // Sent while the last listener was removed.
  removeSubscription();
  // The frame is valid and new, so the lack of a subscriber is the only reason to stop it. The
  // count of one comes from the earlier part.
  stranger.send(frame({}));
  stranger.send(frame({ topic: 'last' }));
  await vi.waitUntil(() => last.length === 2, 10_000);
  expect(passed.filter((line) => line.startsWith('news'))).toHaveLength(1);
});

test('messages that a hub sends twice are passed on once', async () => {
  const url = await host(createHub('hub-a'));
  const [speaker, listener] = [await connectStranger(url), await connectStranger(url)];
  for (const [stranger, hubId] of [
    [speaker, 'hub-b'],
    [listener, 'hub-c'],
  ] as const) {
    stranger.identify(hubId, code);
    await stranger.next(RemotesControlType.Identified);
    stranger.control(RemotesControlType.Subscribe, { topic: 'news' });
  }
  // Frames of a link are handled in order, so a response means that the earlier subscription is active.
  listener.send({ type: 'test.malformed', topic: 'news' });
  await listener.next(RemotesControlType.Error);
  const frame = (id: string) => ({ v: 1, id, ts: 1, type: 'test.line', topic: 'news', from: 'hub-b' });
  // The ids 1, 2, 1, 2, 3 must come out as 1, 2, 3. The new id at the end shows when the repeats
  // before it have been handled.
  for (const id of ['1', '2', '1', '2', '3']) speaker.send(frame(id));
  const heard = () => listener.frames.filter(({ topic }) => topic === 'news').map(({ id }) => id);
  await vi.waitUntil(() => heard().includes('3'), 10_000);
  expect(heard()).toEqual(['1', '2', '3']);
});
