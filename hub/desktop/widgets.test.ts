import { expect, test, vi } from 'vitest';
import { BUILT_IN_WIDGET_TYPES } from '#common';
import { TelemetryHubPlugin, type WidgetTelemetryEvent } from '#hub';
import { SyncedStore, TelemetryPlugin, WindowPlugin } from '#hub/sdk';
import { startHub } from './hub-desk.fixture.ts';

const widgetTypes = BUILT_IN_WIDGET_TYPES;

test('a widget connects, gets its record and is ready', async () => {
  const { hub, openWidget, settled } = await startHub({ widgetTypes, initialLocale: 'de_de' });
  const ready: string[] = [];
  hub.widgets.onReady(({ instanceId }) => ready.push(instanceId));
  const { instanceId, sdk } = await openWidget('dice');
  await hub.widgets.waitForReady(instanceId);
  await settled();
  expect(ready).toEqual([instanceId]);
  expect(sdk.meta.get()).toMatchObject({
    initialized: true,
    instanceId,
    type: 'dice',
    locale: 'de-DE',
    readiness: 'ready',
    showSplash: false,
  });
  hub.setLocale('ar');
  await settled();
  expect(sdk.meta.get().locale).toBe('ar');
  expect(sdk.capabilities).toEqual(['synced-store.persist']);
});

test('a change in a synced store reaches all widgets, also those opened later', async () => {
  const { hub, openWidget, settled } = await startHub({ widgetTypes });
  const store = () =>
    new SyncedStore<{ list: number[]; colour?: string }>({ channel: 'board', defaultState: { list: [] } });
  const first = await openWidget('dice', store());
  const second = await openWidget('dice', store());
  const heard: unknown[] = [];
  first.plugins[0].subscribe((state) => heard.push(state));
  first.plugins[0].updateState((draft) => {
    draft.list.push(1);
  });
  second.plugins[0].setState({ colour: 'red' });
  await settled();
  const expected = { list: [1], colour: 'red' };
  expect(first.plugins[0].getState()).toEqual(expected);
  expect(second.plugins[0].getState()).toEqual(expected);
  expect(heard).toEqual([{ list: [1] }, expected]);
  const third = await openWidget('coin-counter', store());
  expect(third.plugins[0].getState()).toEqual(expected);
  expect(hub.plugins.getAll().map(({ id }) => id)).toEqual(['quilvane.window', 'synced-store', 'presenter']);
});

test('changes made while a synced store loads are applied exactly once', async () => {
  const { openWidget, settled } = await startHub({ widgetTypes });
  const store = () => new SyncedStore<{ list: number[] }>({ channel: 'board', defaultState: { list: [] } });
  const writer = await openWidget('dice', store());
  const late = store();
  const takeState = late.invokeHub.bind(late);
  late.invokeHub = async (...args) => {
    writer.plugins[0].updateState((draft) => {
      draft.list.push(1);
    });
    await settled();
    const answer = await takeState(...args);
    writer.plugins[0].updateState((draft) => {
      draft.list.push(2);
    });
    await settled();
    return answer as never;
  };
  await openWidget('dice', late);
  expect(late.getState()).toEqual({ list: [1, 2] });
});

test('changes that a widget makes while it starts override the shared state and reach other widgets', async () => {
  const { openWidget, settled } = await startHub({ widgetTypes });
  const store = () =>
    new SyncedStore<{ colour: string; size: number }>({ channel: 'board', defaultState: { colour: 'white', size: 1 } });
  const first = await openWidget('dice', store());
  first.plugins[0].setState({ colour: 'red', size: 2 });
  await settled();
  const starting = store();
  starting.setState({ colour: 'green' });
  const opening = openWidget('dice', starting);
  starting.setState({ colour: 'blue' });
  await opening;
  await settled();
  const expected = { colour: 'blue', size: 2 };
  expect([starting.getState(), first.plugins[0].getState()]).toEqual([expected, expected]);
});

test('widgets that change the same value at the same time end with the same state', async () => {
  const { openWidget, settled } = await startHub({ widgetTypes });
  const store = () => new SyncedStore<{ colour?: string; rolls?: number[] }>({ channel: 'board' });
  const widgets = [await openWidget('dice', store()), await openWidget('dice', store())];
  const colours = ['red', 'blue'];
  for (let round = 0; round < 5; round += 1) {
    for (const [index, { plugins }] of widgets.entries()) {
      plugins[0].setState({ colour: `${colours[index]} ${round}`, rolls: [index, round] });
    }
    await Promise.resolve();
  }
  await settled();
  const later = await openWidget('coin-counter', store());
  const state = later.plugins[0].getState();
  expect(state.rolls?.[1]).toBe(4);
  expect(widgets.map(({ plugins }) => plugins[0].getState())).toEqual([state, state]);
});

test('the last change before a widget ends still reaches the others', async () => {
  const { openWidget } = await startHub({ widgetTypes });
  const store = () => new SyncedStore<{ colour?: string }>({ channel: 'board' });
  const [leaving, staying] = [await openWidget('dice', store()), await openWidget('dice', store())];
  leaving.plugins[0].setState({ colour: 'blue' });
  await leaving.sdk.destroy();
  await expect.poll(() => staying.plugins[0].getState()).toEqual({ colour: 'blue' });
});

test("a widget starts without plugins that the hub doesn't have", async () => {
  const { openWidget } = await startHub({ widgetTypes });
  const local = new SyncedStore({ channel: 'dice:local', localOnly: true, defaultState: { a: 1 } });
  const { sdk } = await openWidget('dice', new TelemetryPlugin(), local);
  expect(sdk.meta.get().initialized).toBe(true);
  expect(sdk.plugins.isAvailable('quilvane.telemetry')).toBe(false);
  expect(sdk.plugins.isAvailable('synced-store:dice:local')).toBe(true);
  expect(() => sdk.plugins.register(new TelemetryPlugin())).toThrow('Plugin already registered: quilvane.telemetry');
  expect(() => new SyncedStore({ channel: '' })).toThrow('channel is required for SyncedStore');
});

test('a plugin registered while the others start is started too', async () => {
  const { openWidget } = await startHub({ widgetTypes });
  const late = new WindowPlugin();
  const started = vi.spyOn(late, 'initialize');
  const first = new SyncedStore({ channel: 'dice:local', localOnly: true });
  first.initialize = async () => first.sdk?.plugins.register(late);
  await openWidget('dice', first);
  await expect.poll(() => started.mock.calls.length).toBe(1);
});

test('a telemetry event includes the id of its widget', async () => {
  const events: WidgetTelemetryEvent[] = [];
  const plugins = [new TelemetryHubPlugin({ onTrack: (event) => events.push(event) })];
  const { openWidget, settled } = await startHub({ widgetTypes, plugins });
  const {
    instanceId,
    plugins: [telemetry],
  } = await openWidget('dice', new TelemetryPlugin());
  telemetry.track('rolled', { dice: 2 });
  await settled();
  expect(events).toEqual([
    { eventName: 'rolled', properties: { dice: 2 }, widgetInstanceId: instanceId, timestamp: expect.any(Number) },
  ]);
});

test('opening widgets respects their maximum number, and closing one removes its window and channel', async () => {
  const windowLifecycle = { createWindow: vi.fn(async () => {}), destroyWindow: vi.fn() };
  const { hub, settled } = await startHub({ widgetTypes, windowLifecycle });
  const [one, two] = await Promise.all([
    hub.widgets.addOfType('dice', { routeParams: { launchInput: 'pointer', n: 1 } }),
    hub.widgets.addOfType('dice', { instanceId: 5 }),
  ]);
  expect(one.frameUrl).toBe('/widgets/dice/index.html?launchInput=pointer&n=1');
  expect(two.instanceId).toBe('dice-5');
  // The existing widget, with its present state.
  const again = await hub.widgets.addOfType('dice', { instanceId: 5 });
  expect(again).toEqual(hub.widgets.getInstance(two.instanceId));
  expect(windowLifecycle.createWindow).toHaveBeenCalledTimes(2);
  await expect(hub.widgets.addOfType('dice')).rejects.toThrow('Cannot add more instances of widget type "dice"');
  await expect(hub.widgets.addOfType('slides')).rejects.toThrow('Widget hub was not configured for type "slides"');
  await Promise.all([hub.widgets.remove(one.instanceId), hub.widgets.remove(one.instanceId)]);
  expect(windowLifecycle.destroyWindow.mock.calls).toEqual([[one.instanceId]]);
  await expect(hub.messaging.service.reissueToken(one.instanceId)).rejects.toThrow();
  expect(hub.widgets.getAll().map(({ instanceId }) => instanceId)).toEqual(['dice-5']);

  windowLifecycle.createWindow.mockRejectedValueOnce(new Error('no window'));
  await expect(hub.widgets.addOfType('dice')).rejects.toThrow('no window');
  expect(hub.widgets.getAll()).toHaveLength(1);
  hub.widgets.removeAll(['dice']);
  await settled();
  expect(hub.widgets.getAll()).toHaveLength(1);

  // A widget that is opened again while it is still closing is a new one.
  void hub.widgets.remove('dice-5');
  await hub.widgets.addOfType('dice', { instanceId: 5 });
  expect(windowLifecycle.createWindow).toHaveBeenCalledTimes(4);
  expect(await hub.messaging.service.reissueToken('dice-5')).toBeTruthy();
});

test('a widget whose page closes is disconnected, and can get a new channel', async () => {
  const { hub, openWidget } = await startHub({ widgetTypes });
  const { instanceId, page } = await openWidget('dice', new WindowPlugin());
  await hub.widgets.waitForReady(instanceId);
  page.destroy();
  expect(hub.widgets.getInstance(instanceId)?.readiness).toBe('disconnected');
  expect(await hub.widgets.ensureChannel(instanceId)).toBe(true);
  expect(await hub.widgets.ensureChannel(instanceId)).toBe(false);
});

test('waiting for a widget ends when it is ready or after the timeout', async () => {
  const { hub } = await startHub({ widgetTypes });
  const { instanceId } = await hub.widgets.addOfType('dice');
  await expect(hub.widgets.waitForReady('dice-0')).rejects.toThrow('Widget with instanceId dice-0 not found');
  await expect(hub.widgets.waitForReady(instanceId, { timeout: 5 })).rejects.toThrow('did not become ready within 5ms');
  const both = Promise.all([hub.widgets.waitForReady(instanceId), hub.widgets.waitForReady(instanceId)]);
  hub.widgets.setLoaded(instanceId);
  await both;
});
