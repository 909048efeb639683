/*
 * Checks a running hub's plugin lifecycle, presenter requests, profiles and saved identity. A
 * small plugin writes its lifecycle steps into an array given by the test, so that the expected
 * arrays show the order of calls across several plugins. Tests of persistence start hubs on a
 * shared in-memory backend, which plays the part of data that outlives a restart.
 */
import { expect, test } from 'vitest';
import { HubPlugin, MemoryHubBackend } from '#hub';
import { NodeCryptoAdapter } from '#hub/desktop';
import { widgetType } from '../stores/widget-types.fixture.ts';
import { startHub } from './hub-desk.fixture.ts';

/**
 * Plugins given the same array write one common history. The label tells instances with equal ids
 * apart, and the label 'broken' makes the start fail.
 */
class Noted extends HubPlugin {
  readonly name = 'Noted';
  readonly version = '1.0.0';
  readonly id: string;
  readonly #notes: string[];
  readonly #label: string;

  constructor(notes: string[], label: string, id = 'noted') {
    super();
    this.id = id;
    this.#notes = notes;
    this.#label = label;
  }

  override onRegisterHandlers() {
    this.#notes.push(`${this.#label} registers`);
    // The operation is named after the id, so a replacing plugin registers the same operation as
    // the one it replaces.
    this.registerHandler(`${this.id}.ask`, () => this.#label);
  }
  override initialize() {
    this.#notes.push(`${this.#label} starts`);
    if (this.#label === 'broken') throw new Error('out of order');
  }
  override onDestroy() {
    this.#notes.push(`${this.#label} ends`);
  }
  override reset = ({ profile }: { profile: string }) => void this.#notes.push(`${this.#label} in ${profile}`);
  /**
   * Gives true or a reason, and the handshake passes the reason on.
   */
  override validateVersion = (version: string) => version === '1.0.0' || 'too old';
}

test('a plugin with the same id replaces the earlier one, which is ended first', async () => {
  const notes: string[] = [];
  // The other plugin has its own array, which keeps its steps out of the history compared below.
  const { hub } = await startHub({ plugins: [new Noted(notes, 'one'), new Noted([], 'other', 'other')] });
  await hub.plugins.register(new Noted(notes, 'two'));
  expect(
    hub.plugins
      .getAll()
      .slice(-2)
      .map(({ id }) => id),
  ).toEqual(['noted', 'other']);
  // The new plugin registers its handlers only after the old one has ended, as both use the same
  // operation name.
  expect(notes).toEqual(['one registers', 'one starts', 'one ends', 'two registers', 'two starts']);
  const plugin = hub.plugins.get('noted')!;
  expect(plugin.handleHandshake({ widgetPluginVersion: '1.0.0' })).toEqual({
    hubPluginVersion: '1.0.0',
    compatible: true,
  });
  expect(plugin.handleHandshake({ widgetPluginVersion: '0.1.0' })).toMatchObject({
    compatible: false,
    reason: 'too old',
  });

  // Emptied in place, because the plugins hold this very array.
  notes.length = 0;
  const registered = hub.plugins.register(new Noted(notes, 'three'));
  // The removal is requested while the registration is still under way. The notes show that it
  // takes effect after the start, so the plugin is gone at the end.
  await Promise.all([registered, hub.plugins.unregister('noted')]);
  expect(notes).toEqual(['two ends', 'three registers', 'three starts', 'three ends']);
  expect(hub.plugins.isAvailable('noted')).toBe(false);

  await expect(hub.plugins.register(new Noted(notes, 'broken'))).rejects.toMatchObject({
    name: 'PluginError',
    code: 'INITIALIZATION_FAILED',
    pluginId: 'noted',
  });
  // A plugin whose start failed stays registered.
  expect(hub.plugins.isAvailable('noted')).toBe(true);
});

test('a plugin registered during startup is started, and keeps operations taken over from a removed plugin', async () => {
  const notes: string[] = [];
  const late = new Noted(notes, 'late', 'late');
  const early = new Noted(notes, 'early');
  // Replacing the method on the instance also drops its note, so 'early starts' is absent below.
  // The registration isn't awaited, yet the late plugin has started once the hub is ready.
  early.initialize = () => {
    void early.hub?.plugins.register(late);
  };
  const { hub, openWidget } = await startHub({ plugins: [early], widgetTypes: [widgetType('dice')] });
  expect(notes).toEqual(['early registers', 'late registers', 'late starts']);
  // The operation belonged to the early plugin. Removing that plugin must leave the handler that
  // now belongs to the late one.
  late.registerHandler('noted.ask', () => 'taken over');
  await hub.plugins.unregister('noted');
  const { sdk } = await openWidget('dice');
  expect(await sdk.messaging.invoke('noted.ask')).toBe('taken over');
});

test("opening a presenter or a widget doesn't wait for signing keys", async () => {
  const cryptoAdapter = new NodeCryptoAdapter();
  // This promise never settles, so an opening that waited for the keys would run into the test's
  // timeout.
  cryptoAdapter.generateJwtKeyPair = () => new Promise(() => {});
  const { hub } = await startHub({ cryptoAdapter, widgetTypes: [widgetType('dice')] });
  expect((await hub.presenter.open()).channelId).toContain('presenter-');
  expect((await hub.widgets.addOfType('dice')).type).toBe('dice');
});

test('only one of several simultaneous requests opens a presenter', async () => {
  const { hub } = await startHub();
  const asked = await Promise.allSettled([hub.presenter.open(), hub.presenter.open()]);
  // Without the replace option, the second request fails while the first is under way.
  expect(asked.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  const ended: string[] = [];
  hub.presenter.onDetach(({ channelId }) => ended.push(channelId));
  const [one, other] = await Promise.all([
    hub.presenter.open({ replace: true, channelId: 'one' }).catch(() => undefined),
    hub.presenter.open({ replace: true, channelId: 'other' }).catch(() => undefined),
  ]);
  // Either request may win. Two channels have ended by then, which leaves one presenter.
  expect([one, other].filter(Boolean)).toHaveLength(1);
  expect(ended).toHaveLength(2);
});

test('each profile has its own data, and the last profile is restored after a restart', async () => {
  const notes: string[] = [];
  const persistence = new MemoryHubBackend();
  const widgetTypes = [widgetType('a'), widgetType('b')];
  const options = {
    persistence,
    widgetTypes,
    persist: { saveWidgetTypeUpdates: true, rememberLastProfile: true },
    plugins: [new Noted(notes, 'one')],
  };
  const { hub, settled } = await startHub(options);
  const groups = () => hub.widgets.types.get().map(({ group }) => group);
  await hub.widgets.addOfType('a');
  hub.widgets.store.updateType('a', { group: 'maths' });
  await settled();

  // Deliberately not awaited yet, so that the next request meets a switch in flight.
  const switching = hub.switchProfile({ profile: 'abc/123', name: 'Class' });
  await expect(hub.switchProfile()).rejects.toThrow('rejected - a profile switch is already in flight');
  await switching;
  // The slash becomes an underscore. The hash further down does too, so 'abc/123' and 'abc#123'
  // name the same profile.
  expect(hub.info.getState()).toMatchObject({ profile: 'abc_123', name: 'Class' });
  expect([hub.widgets.getAll(), groups()]).toEqual([[], [undefined, undefined]]);
  expect(notes).toContain('one in abc_123');

  // Without arguments the hub returns to its initial profile, where the saved group is found
  // again.
  await hub.switchProfile();
  expect(groups()).toEqual(['maths', undefined]);
  await hub.switchProfile({ profile: 'abc#123' });
  await hub.destroy();
  // Same backend, new hub: both the last profile and the generated hub id come from what was
  // saved.
  const later = await startHub({ ...options, plugins: [] });
  expect(later.hub.info.getState()).toMatchObject({ profile: 'abc_123', hubId: hub.hubId });
});

test("a hub that can't save its id still gets one, and conflicting save options are rejected", async () => {
  const persistence = new MemoryHubBackend();
  persistence.setItem = () => Promise.reject(new Error('full'));
  const { hub } = await startHub({ persistence });
  expect(hub.hubId).toMatch(/^hub-[0-9a-f]{8}$/);
  await expect(startHub({ persist: { saveWidgetTypeUpdates: true, saveWidgetStoreSnapshot: true } })).rejects.toThrow(
    'mutually exclusive',
  );
  const { hub: named } = await startHub({ hubId: 'hub-mine' });
  // An id given in the options is used as it is and not saved, so the store holds null.
  expect([named.hubId, await named.persistence.getItem('hub/id')]).toEqual(['hub-mine', null]);
});
