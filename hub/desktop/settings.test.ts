/*
 * Checks how widget settings are kept for each signed-in user through restarts, changes of user,
 * earlier keys, failed writes and rapid changes. createDesk supplies in-memory storage that
 * outlives a single hub, so a second start() acts as a restart. Some tests run whole hubs with a
 * synced store in a widget, others call the persistence directly. Writes can be delayed, so the
 * tests flush, advance fake timers or end the hub before they look at what was stored.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { BUILT_IN_WIDGET_TYPES } from '#common';
import {
  createWidgetSettingsHub,
  createWidgetSettingsResolver,
  MemoryHubBackend,
  readWidgetSettingsState,
  type SecureStorage,
  WidgetSettingsPersistence,
  widgetSettingsKeyCandidates,
} from '#hub';
import { SyncedStore } from '#hub/sdk';
import { startHub } from './hub-desk.fixture.ts';

/**
 * Keeps the model as JSON text, so that a later change to an object passed in or handed out
 * doesn't alter what is stored. Until the first successful write, getModel returns null.
 */
class Stored implements SecureStorage {
  text: string | undefined;
  status = 'SUCCESS';

  getModel(): Record<string, never> | null {
    return this.text === undefined ? null : JSON.parse(this.text);
  }

  setModel(model: object): string {
    // With another status the old text stays, as after a failed write. The caller learns of the
    // failure from the returned status, because nothing is thrown.
    if (this.status === 'SUCCESS') this.text = JSON.stringify(model);
    return this.status;
  }
}

function createDesk() {
  const stores = { widgetSettings: new Stored(), signIn: new Stored(), userProfile: new Stored() };
  const files = new MemoryHubBackend();
  const settings = new WidgetSettingsPersistence(stores);
  return {
    stores,
    files,
    settings,
    // Without an address the user is signed out: both models are then stored as empty objects,
    // because JSON leaves out the undefined email.
    signIn(email?: string) {
      stores.signIn.setModel(email ? { id_token: 'token' } : {});
      stores.userProfile.setModel({ email });
    },
    // Can be called several times. The hubs share the same files and settings, which is what makes
    // a restart testable.
    start: () =>
      startHub({
        widgetTypes: BUILT_IN_WIDGET_TYPES,
        persistence: files,
        resolvePersistenceBackend: createWidgetSettingsResolver(settings),
        plugins: [createWidgetSettingsHub(settings)],
      }),
    // Pending changes are written first by default. With flush false, the result shows just what
    // had already reached the storage.
    bucketOf: (email: string, { flush = true } = {}) => {
      if (flush) settings.flush();
      // A user without saved settings gives an empty list. The entries are JSON texts themselves,
      // so each is parsed, and only its state is kept.
      const { [email]: bucket = {} } = stores.widgetSettings.getModel()?.settings ?? {};
      return Object.entries(bucket).map(([key, text]) => [key, JSON.parse(text as string).state]);
    },
  };
}

/**
 * Makes a new store at each call, so that no state is carried over in memory from one opened
 * widget to the next.
 */
const diceSettings = () =>
  new SyncedStore<{ numberOfDice: number; colorMode: string }>({
    channel: 'widget-settings:dice',
    persist: true,
    defaultState: { numberOfDice: 2, colorMode: 'white' },
  });

test("each user's widget settings survive a restart", async () => {
  const desk = createDesk();
  const readSettings = async (hub: Awaited<ReturnType<typeof desk.start>>) => {
    const widget = await hub.openWidget('dice', diceSettings());
    await hub.settled();
    return widget;
  };
  desk.signIn('ann@school');
  const monday = await desk.start();
  const ann = await readSettings(monday);
  ann.plugins[0].setState({ numberOfDice: 5 });
  await monday.settled();

  // Ann's widget is still open while Ben signs in: changes that it makes now are saved for him, but not the rest of its
  // state.
  desk.signIn('ben@school');
  // Ann's open store holds five dice, but just the changed colour goes to Ben. His number of dice
  // therefore comes from the default, 2.
  ann.plugins[0].setState({ colorMode: 'red' });
  await monday.settled();
  const ben = await readSettings(monday);
  expect(ben.plugins[0].getState()).toEqual({ numberOfDice: 2, colorMode: 'red' });
  await monday.hub.destroy();

  desk.signIn('ann@school');
  const tuesday = await desk.start();
  // Ann gets her five dice back, and her colour is still white, because the change to red was
  // saved for Ben.
  expect((await readSettings(tuesday)).plugins[0].getState()).toEqual({ numberOfDice: 5, colorMode: 'white' });
  // The id is the same after the restart because it was saved in the shared files, under 'hub/id'.
  expect(monday.hub.hubId).toBe(tuesday.hub.hubId);
  expect(tuesday.hub.plugins.getAll().map(({ id }) => id)).toEqual(['quilvane.window', 'synced-store', 'presenter']);
  // The settings themselves aren't among these files: the resolver sends them to the settings
  // storage instead.
  expect(Object.keys(desk.files.dump()).sort()).toEqual([
    'hub/id',
    'hub/profiles',
    'profile/default/keys',
    'profile/default/synced-store/index',
  ]);
});

test('the last change of settings before the hub ends is saved', async () => {
  const desk = createDesk();
  desk.signIn('ann@school');
  const { hub, openWidget, settled } = await desk.start();
  const { plugins, sdk } = await openWidget('dice', diceSettings());
  await settled();
  plugins[0].setState({ numberOfDice: 3 });
  plugins[0].setState({ numberOfDice: 4 });
  // This exchange with the hub comes after both changes, so that they have been sent before the
  // hub ends.
  await sdk.messaging.ping();
  await hub.destroy();
  // Flushing here would hide a loss: ending the hub must have written the pending value by itself.
  const [dice] = desk.bucketOf('ann@school', { flush: false });
  expect(dice).toMatchObject(['widget-settings:dice', { numberOfDice: 4 }]);
});

test("settings changed while signed out don't replace the user's own after sign-in", async () => {
  const desk = createDesk();
  desk.signIn('ann@school');
  // Only the number of dice is saved, so the colour has to be filled in from the default when the
  // widget opens.
  desk.settings.setItem('widget-settings:dice', '{"state":{"numberOfDice":6},"version":1}');
  desk.signIn();
  const hub = await desk.start();
  const guest = await hub.openWidget('dice', diceSettings());
  guest.plugins[0].setState({ numberOfDice: 1 });
  await hub.settled();
  // Changes made while nobody is signed in aren't stored under any key that can be read back.
  expect(desk.settings.getItem('widget-settings:dice')).toBeNull();
  desk.signIn('ann@school');
  const ann = await hub.openWidget('dice', diceSettings());
  await hub.settled();
  // The guest's widget is still open with 1, yet the saved 6 wins once Ann has signed in.
  expect(ann.plugins[0].getState().numberOfDice).toBe(6);
  expect(desk.bucketOf('ann@school')).toEqual([['widget-settings:dice', { numberOfDice: 6, colorMode: 'white' }]]);
});

test('other channels are saved only for widgets with the capability to persist them', async () => {
  const files = new MemoryHubBackend();
  // The guest type declares no capabilities, so its request to persist a channel has no effect.
  const widgetTypes = [...BUILT_IN_WIDGET_TYPES, { type: 'guest', name: 'Guest', entry: 'guest.html', icon: '' }];
  const board = (channel: string, persist = true) => new SyncedStore({ channel, persist, defaultState: { n: 0 } });
  const first = await startHub({ widgetTypes, persistence: files });
  // The dice open 'late' without persistence. The coin counter opens the same channel with it
  // further down.
  const dice = await first.openWidget('dice', board('kept'), board('late', false));
  const guest = await first.openWidget('guest', board('denied'));
  const coins = await first.openWidget('coin-counter', board('late'));
  for (const plugin of [...dice.plugins, ...guest.plugins]) plugin.setState({ n: 1 });
  await first.settled();
  // The coin counter made no change of its own: it received the value that the dice set on the
  // shared channel.
  expect(coins.plugins[0].getState()).toEqual({ n: 1 });
  expect(files.dump()['profile/default/synced-store/index']).toBe('{"v":1,"channels":["kept","late"]}');
  await first.hub.destroy();

  const second = await startHub({ widgetTypes, persistence: files });
  const after = await second.openWidget('dice', board('kept'), board('late'), board('denied'));
  // Being listed in the index doesn't mean that a value was saved: 'late' is listed above, yet it
  // starts from its default here, just like 'denied'.
  expect(after.plugins.map((plugin) => plugin.getState())).toEqual([{ n: 1 }, { n: 0 }, { n: 0 }]);
});

test.each([
  ['widget-settings:revealer', ['widget-settings:revealer', 'widget-settings-persist:widget-settings:revealer']],
  [
    'widget-settings-persist:widget-settings:dice',
    [
      'widget-settings:dice',
      'widget-settings:widget-dice',
      'widget-settings-persist:widget-settings:widget-dice',
      'widget-settings-persist:widget-settings:dice',
    ],
  ],
  ['widget-settings-persist:other', ['widget-settings-persist:other']],
])('%s is also looked up under its earlier keys', (key, candidates) => {
  // The order matters, as the key without the prefix comes first even if the prefixed one is asked
  // for. A prefixed key that doesn't contain widget settings stands only for itself.
  expect(widgetSettingsKeyCandidates(key)).toEqual(candidates);
});

test('settings under an earlier key move to the current one', () => {
  const { settings, stores, signIn, bucketOf } = createDesk();
  signIn('ann@school');
  settings.setItem('widget-settings:widget-coin-counter', '{"state":{"a":1}}');
  // The spy starts after the setup and still passes calls on, so the moved entry can be read from
  // the storage.
  const written = vi.spyOn(stores.widgetSettings, 'setModel');
  expect(readWidgetSettingsState(settings, 'widget-settings:coin-counter')).toEqual({ a: 1 });
  expect(bucketOf('ann@school')).toEqual([['widget-settings:coin-counter', { a: 1 }]]);
  // One write, because nothing would be left if the first of two succeeded and the second failed.
  expect(written).toHaveBeenCalledOnce();
  settings.removeItem('widget-settings:coin-counter');
  expect(bucketOf('ann@school')).toEqual([]);
});

test("saving one user's settings leaves the others unchanged, and a failed write is logged", () => {
  const { settings, stores, signIn, bucketOf } = createDesk();
  const said = vi.spyOn(console, 'error').mockImplementation(() => {});
  for (const email of ['ann@school', 'ben@school']) {
    signIn(email);
    settings.setItem('widget-settings:dice', `{"state":{"of":"${email}"}}`);
  }
  expect(bucketOf('ann@school')).toEqual([['widget-settings:dice', { of: 'ann@school' }]]);

  // The storage refuses to write over a file that it can't read.
  const before = stores.widgetSettings.text;
  // Null is also what an unused storage returns, so reading alone doesn't reveal the problem. The
  // failure shows in the status of the write.
  vi.spyOn(stores.widgetSettings, 'getModel').mockReturnValue(null);
  stores.widgetSettings.status = 'EACCES: permission denied';
  settings.setItem('widget-settings:dice', '{"state":{"n":1}}');
  settings.flush();
  expect(stores.widgetSettings.text).toBe(before);
  expect(said).toHaveBeenCalledWith(
    'WidgetSettingsPersistence: failed to write the widget settings:',
    'EACCES: permission denied',
  );
  // The change isn't lost: the next write includes it.
  vi.mocked(stores.widgetSettings.getModel).mockRestore();
  stores.widgetSettings.status = 'SUCCESS';
  // bucketOf flushes again, which writes the retained change. It belongs to Ben, who was the last
  // to sign in.
  expect(bucketOf('ben@school')).toEqual([['widget-settings:dice', { n: 1 }]]);
});

test('dragging a slider causes at most 5 writes a second, and its last value is saved for the right user', () => {
  // The clock is replaced before the desk is created, so that every timer of the persistence runs
  // on the fake one.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { settings, stores, signIn, bucketOf } = createDesk();
  signIn('ann@school');
  const written = vi.spyOn(stores.widgetSettings, 'setModel');
  // Makes 120 changes about 8.3 ms apart, which together take one second. Writing each of them
  // would give 120 calls instead of at most 5.
  for (let n = 1; n <= 120; n += 1) {
    settings.setItem('widget-settings:dice', JSON.stringify({ state: { n } }));
    vi.advanceTimersByTime(1000 / 120);
  }
  expect(written.mock.calls.length).toBeLessThanOrEqual(5);
  // This change may still be waiting to be written, so getItem has to return the pending value and
  // not the stored one.
  settings.setItem('widget-settings:dice', '{"state":{"n":121}}');
  expect(JSON.parse(settings.getItem('widget-settings:dice')!).state).toEqual({ n: 121 });
  // The user changes before the delay is over. The pending value must go to Ann, who was signed in
  // when it was set, and Ben's settings must stay empty.
  signIn('ben@school');
  expect(settings.getItem('widget-settings:dice')).toBeNull();
  vi.advanceTimersByTime(1000);
  expect([bucketOf('ann@school'), bucketOf('ben@school')]).toEqual([[['widget-settings:dice', { n: 121 }]], []]);
});
