/*
 * Tests the hub's stores through their common index: patches, synchronised, persisted and keyed
 * stores, widgets, and the projector that sends changes in batches. The patch tests share one
 * lesson, which stays as it is because recipes run on copies. Loading, saving and batched sending
 * finish in later tasks or microtasks, so tests of these wait a few real milliseconds. Where
 * failures are expected, `console.error` is silenced, checked and then restored.
 */
import { expect, test, vi } from 'vitest';
import {
  applyChange,
  computeLayerOffsets,
  createStoreSource,
  type HubBackend,
  MemoryHubBackend,
  MultiSyncStore,
  PersistedSyncStorage,
  recordChange,
  type StorePatch,
  StoreProjector,
  SyncStore,
  type WidgetInstance,
  WidgetStore,
} from './index.ts';
import { widgetType } from './widget-types.fixture.ts';

interface Lesson {
  title?: string;
  items: { name: string; marks?: number[] }[];
  look: { colour?: string; size?: { width: number } };
}

const lesson: Lesson = { title: 'a', items: [{ name: 'one' }], look: { size: { width: 1 } } };

/**
 * The order matters, since each recipe runs on the result of the one before: the third would do
 * nothing without the `marks` that the second adds. The last result is `{ items: [{ name: 'two'
 * }], look: {} }`.
 */
const recipes: ((draft: Lesson) => void)[] = [
  (draft) => {
    draft.items.push({ name: 'two' });
  },
  (draft) => {
    draft.items[0] = { name: 'ONE', marks: [1] };
  },
  (draft) => {
    draft.items[0]?.marks?.push(2);
  },
  (draft) => {
    draft.items.shift();
  },
  (draft) => {
    draft.look.size = { width: 3 };
  },
  (draft) => {
    if (draft.look.size) draft.look.size.width = 4;
  },
  (draft) => {
    delete draft.look.size;
  },
  (draft) => {
    delete draft.title;
  },
];

test('applying patches again to a later snapshot gives the same state', () => {
  const snapshots: Lesson[] = [lesson];
  const batches: (readonly StorePatch[])[] = [];
  for (const recipe of recipes) {
    const { next, patches } = recordChange(snapshots.at(-1)!, recipe);
    snapshots.push(next);
    // The round trip yields copies like those a receiver would parse, which share no objects with
    // the snapshots.
    batches.push(JSON.parse(JSON.stringify(patches)));
  }
  for (const [index, snapshot] of snapshots.entries()) {
    // Snapshot `index` already contains the batches before `index`, so a smaller `from` repeats
    // some of them. Snapshot 1 with `from` 0 gets the added item again and must still end up
    // right. Snapshot 8 with `from` 5 gets a width for a size that is gone, and that patch is
    // skipped.
    for (let from = 0; from <= index; from++) {
      expect(batches.slice(from).reduce(applyChange, snapshot), `snapshot ${index}, patches from ${from}`).toEqual(
        snapshots.at(-1),
      );
    }
  }
});

test("patches can't replace the whole state or change its prototype", () => {
  const outside = (path: string[]): StorePatch[] => [{ op: 'replace', path, value: { bad: true } }];
  expect(applyChange(lesson, outside([]))).toEqual(lesson);
  // The walk along the path stops at `constructor`, because that is inherited and not the state's
  // own.
  expect(applyChange(lesson, outside(['constructor', 'prototype', 'bad']))).toEqual(lesson);
  expect(applyChange(lesson, outside(['__proto__']))).toEqual(lesson);
  // If a patch had reached `Object.prototype`, a fresh object would inherit `bad`.
  expect(({} as Record<string, unknown>).bad).toBeUndefined();
});

test.each<[string, unknown]>([
  ['the length of a list', { op: 'replace', path: ['items', 'length'], value: 50_000_000 }],
  ['an index far beyond the end of a list', { op: 'replace', path: ['items', 50_000_000], value: { name: 'far' } }],
  ['the same index as text', { op: 'add', path: ['items', '50000000'], value: { name: 'far' } }],
  ['a negative index', { op: 'replace', path: ['items', -1], value: { name: 'before' } }],
  ['the prototype', { op: 'replace', path: ['look', '__proto__'], value: {} }],
  ['an unknown operation', { op: 'move', path: ['title'], value: 'b' }],
  ['null', null],
])('an invalid patch is skipped, and the others are applied: %s', (_, patch) => {
  const good = (title: string): StorePatch => ({ op: 'replace', path: ['title'], value: title });
  // The list has one item, so index 1 is the next free place and just within the allowed range.
  // This patch comes after the invalid one to show that the rest of the batch goes on.
  const added: StorePatch = { op: 'add', path: ['items', 1], value: { name: 'two' } };
  expect(applyChange(lesson, [good('b'), patch as StorePatch, added])).toEqual({
    ...lesson,
    title: 'b',
    items: [{ name: 'one' }, { name: 'two' }],
  });
});

test('a store publishes its own changes, but not those that it received', () => {
  const store = new SyncStore<{ a: number; list: number[] }>({ a: 1, list: [1] });
  const told: unknown[] = [];
  const heard: unknown[] = [];
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const fail = () => {
    throw new Error('a bad subscriber');
  };
  // The failing subscribers come first, so the later ones would miss the changes if an error
  // stopped the round.
  store.subscribeSyncs(fail);
  store.subscribe(fail);
  // Reads the state during the call: the expected 1 beside a patch to 2 shows that sync
  // subscribers run before the new state is in place.
  store.subscribeSyncs((patches) => told.push([store.getState().a, patches]));
  store.subscribe((state, previous) => heard.push([previous.a, state.a]));

  // The new list holds the same data as the old one, so the expected patches contain `a` alone.
  store.setState({ a: 2, list: [1] });
  store.setState({ a: 3 }, false);
  store.synchronizeState([{ op: 'replace', path: ['a'], value: 4 }]);
  // An empty batch changes nothing, and has no entry in `heard`.
  store.synchronizeState([]);
  store.resetState({ a: 5 });
  store.setState({ list: [] });

  expect(told).toEqual([
    [1, [{ op: 'replace', path: ['a'], value: 2 }]],
    [5, [{ op: 'replace', path: ['list'], value: [] }]],
  ]);
  expect(heard).toEqual([
    [1, 2],
    [2, 3],
    [3, 4],
    [4, 5],
    [5, 5],
  ]);
  expect(errors).toHaveBeenCalledWith(expect.any(String), expect.any(Error));
  errors.mockRestore();
});

/**
 * Waits for a real timer task, by which time promise callbacks that were already queued have run.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

test("a persisted store loads its saved state, and a change made during loading doesn't overwrite it", async () => {
  const persistence = new MemoryHubBackend();
  // Each call makes a new store on the same backend, as a restart of the program would.
  const open = (version = 0) =>
    new SyncStore<{ dice: number; colour?: string }>(
      { dice: 2 },
      { storage: new PersistedSyncStorage({ persistence, name: 'settings', version }) },
    );
  const first = open();
  await settled();
  first.setState({ colour: 'red', dice: 3 });
  await settled();
  first.destroy();
  // A destroyed store no longer writes; otherwise the second store would load this colour instead
  // of red.
  first.setState({ colour: 'too late' });

  const second = open();
  // Set before the stored record has been read, so the record's 3 wins over this 5 when the two
  // are merged.
  second.setState({ dice: 5 });
  expect(second.hasHydrated()).toBe(false);
  await settled();
  expect(second.getState()).toEqual({ colour: 'red', dice: 3 });
  expect(JSON.parse(persistence.dump().settings!)).toEqual({ state: { colour: 'red', dice: 3 }, version: 0 });

  // The record has version 0 and there is no `migrate`, so it is left unread and the initial state
  // stays. It is replaced on the next change.
  const newer = open(1);
  await settled();
  expect(newer.getState()).toEqual({ dice: 2 });
  expect(await newer.readPersistedSnapshot()).toBeUndefined();
  newer.setState({ dice: 6 });
  await settled();
  expect(JSON.parse(persistence.dump().settings!)).toEqual({ state: { dice: 6 }, version: 1 });
});

test('a slow backend ends with the newest state, and a store keeps working if reading or writing fails', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const stored: string[] = [];
  let delay = 10;
  const slow: HubBackend = {
    getItem: () => Promise.reject(new Error('unreadable')),
    setItem: async (_, text) => {
      // The three writes wait for 5, 0 and -5 milliseconds, the last being treated as the shortest
      // delay. Run side by side, the oldest would finish last and be what remains stored.
      delay -= 5;
      await new Promise((resolve) => setTimeout(resolve, delay));
      // Matches just the record with `n` 2. Its failure mustn't hold up the write of 3 queued
      // behind it.
      if (text.includes('2')) throw new Error('full');
      stored.push(text);
    },
    removeItem: async () => {},
  };
  const store = new SyncStore({ n: 0 }, { storage: new PersistedSyncStorage({ persistence: slow, name: 'n' }) });
  // The first read has to end before the changes, because those made during it are saved together
  // afterwards, not one by one.
  await settled();
  for (const n of [1, 2, 3]) store.setState({ n });
  await expect.poll(() => stored.map((text) => JSON.parse(text).state.n)).toEqual([1, 3]);
  expect(errors.mock.calls.map(([text]) => text)).toEqual([
    'PersistedSyncStorage: error reading "n":',
    'PersistedSyncStorage: error writing "n":',
  ]);
  errors.mockRestore();
});

test('a storage can be attached to a store only once', async () => {
  const persistence = new MemoryHubBackend();
  await persistence.setItem('late', '{"state":{"a":2},"version":0}');
  const storage = () => new PersistedSyncStorage<{ a: number }>({ persistence, name: 'late' });
  const store = new SyncStore({ a: 1 }, { attachableStorage: true });
  // Resolves after the stored state has been taken up, so the next line can check it without
  // waiting.
  await store.attachStorage(storage());
  expect(store.getState()).toEqual({ a: 2 });
  await expect(store.attachStorage(storage())).rejects.toThrow('called twice');
  await expect(new SyncStore({ a: 1 }).attachStorage(storage())).rejects.toThrow('requires a store created with');
});

test('keyed stores are created on first use, and report the key of each change', async () => {
  // The store for `known` exists before the factory is registered, so it keeps `a` as given.
  const stores = new MultiSyncStore<Record<string, unknown>>({ known: { a: 1 } });
  const told: string[] = [];
  stores.onStoreCreateInitialState(async (key) => (key === 'new' ? { b: 2 } : undefined));
  stores.subscribeSyncs(({ key }) => told.push(key));
  // The store is usable but empty until the factory's promise resolves.
  expect(stores.getState('new')).toEqual({});
  await settled();
  expect(stores.getAllStates()).toEqual({ known: { a: 1 }, new: { b: 2 } });
  stores.setState('known', { a: 2 });
  stores.setState('new', { b: 3 }, true);
  stores.updateEachState((draft, key) => {
    draft.key = key;
  });
  // The silent change to `known` is missing. The first entry is the change with `notify`, and the
  // other two come from `updateEachState`, in order of creation.
  expect(told).toEqual(['new', 'known', 'new']);
  expect(stores.deleteStore('new')).toBe(true);
  expect(stores.deleteStore('new')).toBe(false);
});

const widget = (name: string, n: number, more: Partial<WidgetInstance> = {}): WidgetInstance => ({
  ...widgetType(name),
  instanceId: `${name}-${n}`,
  ...more,
});

test("a widget type's maximum is enforced, and the store reports whether another widget can be added", () => {
  const store = new WidgetStore([widgetType('dice', { maximumInstances: 2 }), widgetType('old', { disabled: true })]);
  // Lists the types first and then the widgets, so the first check covers `dice`, `old` and
  // `dice-1`.
  const flags = () => [...store.getTypes(), ...store.getWidgets()].map((entry) => entry.canAddMoreOfType);
  store.insertWidget(widget('dice', 1));
  expect(flags()).toEqual([true, true, true]);
  store.insertWidget(widget('dice', 2));
  // The same id replaces the widget and doesn't count as a third, so it is accepted although the
  // maximum of 2 is reached.
  store.insertWidget(widget('dice', 2, { opacity: 0.5 }));
  expect(flags()).toEqual([false, true, false, false]);
  expect(() => store.insertWidget(widget('dice', 3))).toThrow('Cannot add more instances of widget type "dice"');
  expect(() => store.insertWidget(widget('old', 1))).toThrow('is disabled');
  expect(() => store.insertWidget(widget('none', 1))).toThrow('not configured for type "none"');
  store.removeWidget('dice-1');
  expect(flags()).toEqual([true, true, true]);
  expect(store.getWidgets()).toEqual([store.getWidget('dice-2')]);
  expect(store.getWidget('dice-3')).toBeUndefined();

  const seen: string[] = [];
  store.subscribeTypes(() => seen.push('types'));
  store.subscribeWidgets(() => seen.push('widgets'));
  store.modifyWidget('dice-2', { opacity: 1 });
  store.updateType('dice', { group: 'maths' });
  // Modifying the widget gives the first entry; updating its type tells both kinds of subscriber.
  expect(seen).toEqual(['widgets', 'types', 'widgets']);
  store.reseed();
  expect(store.getWidgets()).toEqual([]);
  expect(flags()).toEqual([true, true]);
});

test('a raised widget is on top of its layer', () => {
  const instances = [
    widget('a', 1),
    widget('b', 1, { zIndexOffset: 5 }),
    widget('c', 1, { alwaysOnTop: true }),
    widget('d', 1, { stackingLayer: 'overlay' }),
    widget('e', 1, { stackingLayer: 'overlay' }),
  ];
  const offsets = computeLayerOffsets(instances, 'c-1');
  // Offsets are counted per layer: the old 5 of `b-1` shrinks to 2, the raised `c-1` gets 3, and
  // the overlay layer starts again at 9001.
  expect(instances.map(({ instanceId }) => offsets.get(instanceId))).toEqual([1, 2, 3, 9001, 9002]);
  expect(computeLayerOffsets(instances, 'd-1').get('d-1')).toBe(9002);

  const store = new WidgetStore([widgetType('a'), widgetType('b')]);
  store.insertWidget(widget('a', 1));
  store.insertWidget(widget('b', 1));
  const told: unknown[] = [];
  store.raiseWidget('a-1');
  store.subscribeWidgetSyncs((change) => told.push(change));
  // The widget is on top already, so raising it again must not publish anything.
  store.raiseWidget('a-1');
  expect(told).toEqual([]);
  expect(store.getWidget('a-1')?.zIndexOffset).toBe(2);
});

test('changes in quick succession are sent as one message for each origin', async () => {
  const store = new SyncStore<{ a: number; b?: number }>({ a: 0 });
  const sent: unknown[] = [];
  const projector = new StoreProjector({
    source: createStoreSource({ read: () => store.getState(), subscribe: (changed) => store.subscribe(changed) }),
    publish: (patches, origin) => sent.push([origin, patches.map(({ path, value }) => [...path, value])]),
  });
  store.setState({ a: 1 });
  // A change with another origin first sends what is pending, so the earlier 1 goes out on its
  // own, unmarked.
  projector.withOrigin('x', () => store.setState({ a: 2 }));
  expect(() =>
    projector.withOrigin('y', () => {
      store.setState({ b: 1 });
      // The change made before the error is still sent as `y`, and the origin is reset, so the
      // next changes are unmarked.
      throw new Error('failed after all');
    }),
  ).toThrow();
  store.setState({ a: 3 });
  store.setState({ a: 4 });
  await settled();
  expect(sent).toEqual([
    [undefined, [['a', 1]]],
    ['x', [['a', 2]]],
    ['y', [['b', 1]]],
    [
      undefined,
      [
        ['a', 3],
        ['a', 4],
      ],
    ],
  ]);
  projector.dispose();
  store.setState({ a: 5 });
  await settled();
  expect(sent).toHaveLength(4);
});
