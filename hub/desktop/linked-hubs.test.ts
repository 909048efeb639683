/*
 * Links two hubs in one process and checks what their widgets share. Each hub has its own IPC
 * object, so changes pass between them only through the hosted session. One hub hosts and the
 * other joins with the same code. Because joining and subscribing take time, the tests poll for
 * results with a limit of ten seconds.
 */
import { expect, test, vi } from 'vitest';
import type { SessionStatus } from '#hub/remotes';
import { SyncedStore } from '#hub/sdk';
import { widgetType } from '../stores/widget-types.fixture.ts';
import { startHub } from './hub-desk.fixture.ts';

/**
 * The board may use remote sessions, while the dice has no capabilities and serves as the
 * counterexample.
 */
const widgetTypes = [
  widgetType('board', { capabilities: ['remotes.session', 'remotes.host', 'remotes.join'] }),
  widgetType('dice'),
];

async function openBoard(hubId: string) {
  const desk = await startHub({ hubId, widgetTypes });
  const store = new SyncedStore({ channel: 'board', scope: 'session', defaultState: { line: '' } });
  const { sdk } = await desk.openWidget('board', store);
  const ask = (operation: string, args?: unknown) => sdk.messaging.invoke<SessionStatus>(operation, args);
  return { ...desk, store, ask };
}

test("widgets of two hubs share a synced store when one hub joins the other's session", async () => {
  const [teacher, pupil] = [await openBoard('hub-a'), await openBoard('hub-b')];
  const { address = '' } = await teacher.ask('remotes.host', { code: 'sesame' });
  const url = address.replace(/\/\/.*:/, '//127.0.0.1:');
  expect(await pupil.ask('remotes.join', { url, code: 'sesame' })).toMatchObject({
    mode: 'joined',
    state: 'connected',
  });
  // A hub subscribes only after it has joined.
  await vi.waitFor(() => {
    // Each try adds a dot and so makes a new change, since one sent before the subscription
    // wouldn't arrive.
    teacher.store.setState({ line: `${teacher.store.getState().line}.` });
    expect(pupil.store.getState().line).not.toBe('');
  }, 10_000);
  pupil.store.setState({ line: 'from below' });
  await vi.waitUntil(() => teacher.store.getState().line === 'from below', 10_000);

  // A profile switch ends the host's session. The joined hub is then detached, and becomes local
  // only by leaving.
  await teacher.hub.switchProfile({ profile: 'other' });
  await vi.waitUntil(() => pupil.hub.peers.connectionState === 'detached', 10_000);
  expect(teacher.hub.peers.mode).toBe('local');
  expect(await pupil.ask('remotes.leave')).toMatchObject({ mode: 'local', state: 'idle' });
});

test.each([
  ['remotes.host', '"remotes.host"'],
  ['remotes.status', '"remotes.session" or "remotes.host" or "remotes.join"'],
])('a widget needs a capability for %s', async (operation, needed) => {
  const { openWidget } = await startHub({ widgetTypes });
  const { sdk, instanceId } = await openWidget('dice');
  await expect(sdk.messaging.invoke(operation, { code: 'sesame' })).rejects.toThrow(
    `widget-remote: widget "${instanceId}" lacks the ${needed} capability`,
  );
});

test('a widget without a session capability gets changes only from its own hub', async () => {
  const [teacher, pupil] = [await startHub({ hubId: 'hub-a', widgetTypes }), await openBoard('hub-b')];
  const dice = new SyncedStore({ channel: 'board', scope: 'session', defaultState: { line: '' } });
  // Same channel and scope as the board's store, so only the missing capability makes the
  // difference.
  await pupil.openWidget('dice', dice);
  const { address = '' } = await teacher.hub.peers.hostSession({ code: 'sesame' });
  await pupil.ask('remotes.join', { url: address.replace(/\/\/.*:/, '//127.0.0.1:'), code: 'sesame' });
  await vi.waitFor(() => {
    const patches = [{ op: 'replace', path: ['line'], value: 'from afar' }];
    // Published straight from the hub, which has no widgets here. Repeating it is harmless, as the
    // patch sets the same value each time.
    teacher.hub.messaging.service.publish('session/synced-store/board', 'synced-store.patches', { patches });
    expect(pupil.store.getState().line).toBe('from afar');
  }, 10_000);
  // Gives a wrongly forwarded patch time to arrive, without which the next check would prove
  // little.
  await pupil.settled();
  expect(dice.getState().line).toBe('');
  pupil.store.setState({ line: 'from here' });
  // Shows that the dice's store does receive changes, so its empty line above came from the
  // filtering.
  await vi.waitUntil(() => dice.getState().line === 'from here', 10_000);
});
