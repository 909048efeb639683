import { expect, test } from 'vitest';
import type { WidgetInstance, WindowActionType } from '#hub';
import { SyncedStore, WindowPlugin } from '#hub/sdk';
import { widgetType } from '../stores/widget-types.fixture.ts';
import { startHub } from './hub-desk.fixture.ts';

const widgetTypes = [
  widgetType('dice', { position: { x: 1, y: 2 } }),
  widgetType('fixed', { allowMinimize: false, allowMaximize: false, allowFullscreen: false, allowDock: false }),
  widgetType('overlay', { fullscreen: 'preferred', stackingLayer: 'overlay' }),
];

/** Creates a hub whose windows only record their calls. */
async function createDesk() {
  const calls: unknown[][] = [];
  const windowOps = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...args: unknown[]) =>
          calls.push([name, ...args]),
    },
  );
  const desk = await startHub({ widgetTypes, windowOps });
  const open = async (name: string) => {
    const widget = await desk.openWidget(name, new WindowPlugin());
    const echoes: unknown[] = [];
    widget.sdk.messaging.onMessage(({ type, data }) => echoes.push([type, data]));
    await desk.settled();
    const act = async (action: WindowActionType, args?: object) => {
      calls.length = 0;
      echoes.length = 0;
      const answer = await widget.plugins[0].invokeHub(action, args).catch((error: Error) => error.message);
      await desk.settled();
      return answer;
    };
    return { ...widget, echoes, act, record: () => desk.hub.widgets.getInstance(widget.instanceId) };
  };
  return { ...desk, calls, open };
}

test('each window action changes the record, then the window, and tells the widget', async () => {
  const { calls, open } = await createDesk();
  const { act, record, echoes, instanceId: id } = await open('dice');
  const preState = { position: { x: 10, y: 20 }, size: { width: 300, height: 200 } };
  const rows: [
    WindowActionType,
    object | undefined,
    Partial<WidgetInstance>,
    unknown[][],
    [WindowActionType, object?]?,
  ][] = [
    // Fields that are left out stay unchanged.
    [
      'window.move',
      { animate: true },
      { position: { x: 1, y: 2 }, animate: true },
      [['moveWidget', id, { animate: true }]],
      ['window.move', { animate: true }],
    ],
    [
      'window.move',
      { y: 20 },
      { position: { x: 1, y: 20 }, animate: false },
      [['moveWidget', id, { y: 20 }]],
      ['window.move', { y: 20 }],
    ],
    [
      'window.move',
      { x: 10, y: 20 },
      { position: { x: 10, y: 20 }, animate: false },
      [['moveWidget', id, { x: 10, y: 20 }]],
      ['window.move', { x: 10, y: 20 }],
    ],
    [
      'window.resize',
      { width: 300, height: 200, animate: true },
      { size: { width: 300, height: 200 }, animate: true },
      [['resizeWidget', id, { width: 300, height: 200, animate: true }]],
      ['window.resize', { width: 300, height: 200, animate: true }],
    ],
    [
      'window.minimize',
      undefined,
      { isMinimized: true, isMaximized: false },
      [['minimizeWidget', id]],
      ['window.minimize'],
    ],
    [
      'window.maximize',
      undefined,
      { isMinimized: false, isMaximized: true },
      [['maximizeWidget', id]],
      ['window.maximize'],
    ],
    [
      'window.restore',
      undefined,
      { isMinimized: false, isMaximized: false },
      [['restoreWidget', id]],
      ['window.restore'],
    ],
    [
      'window.enter-fullscreen',
      undefined,
      { isFullscreen: true },
      [['setWidgetFullscreen', id, true]],
      ['window.enter-fullscreen'],
    ],
    [
      'window.enter-fullscreen',
      { fullscreen: false },
      { isFullscreen: false },
      [['setWidgetFullscreen', id, false]],
      ['window.leave-fullscreen'],
    ],
    // Without arguments, a page reports that it has the focus. When the report arrives, another window may have it.
    ['window.focus', undefined, { zIndexOffset: 1 }, [], ['window.focus']],
    [
      'window.focus',
      {},
      { zIndexOffset: 1 },
      [
        ['moveWidgetToTop', id],
        ['focusWidget', id],
      ],
      ['window.focus'],
    ],
    ['window.blur', undefined, {}, [], ['window.blur']],
    ['window.hide', undefined, { showWindow: false, showSplash: false }, [['hideWidget', id]]],
    ['window.show', undefined, { showWindow: true }, [['showWidget', id]]],
    [
      'window.set-always-on-top',
      { alwaysOnTop: true, level: 'floating' },
      { alwaysOnTop: true },
      [
        ['moveWidgetToTop', id],
        ['setWidgetAlwaysOnTop', id, { alwaysOnTop: true, level: 'floating' }],
      ],
    ],
    ['window.set-opacity', { opacity: 7 }, { opacity: 1 }, [['setWidgetOpacity', id, 1]]],
    ['window.set-title', { title: 'A' }, { name: 'A' }, [['setWidgetTitle', id, 'A']]],
    ['window.set-icon', { icon: 'b.svg' }, { icon: 'b.svg' }, [['setWidgetIcon', id, 'b.svg']]],
    ['window.dock', { side: 'left' }, { dockedSide: 'left', preState }, [['dockWidget', id, { side: 'left' }]]],
    ['window.undock', undefined, { ...preState, dockedSide: undefined, preState: undefined }, [['undockWidget', id]]],
    ['window.show-splash', undefined, { showSplash: true }, [['showSplash', id, true]]],
    ['window.hide-splash', undefined, { showSplash: false }, [['showSplash', id, false]]],
    ['window.error', { error: 'lost' }, { showSplash: true, error: 'lost' }, [['setWidgetError', id, 'lost']]],
    ['window.open-external-url', { url: 'https://a.example' }, {}, [['openExternalUrl', 'https://a.example']]],
    ['window.open-external-url', { url: '' }, {}, []],
  ];
  for (const [action, args, changes, windowCalls, echo] of rows) {
    await act(action, args);
    expect.soft(record(), action).toMatchObject(changes);
    expect.soft(calls, action).toEqual(windowCalls);
    expect.soft(echoes, action).toEqual(echo ? [[echo[0], { instanceId: id, ...echo[1] }]] : []);
  }
});

test.each<[WindowActionType, object?]>([
  ['window.minimize'],
  ['window.maximize'],
  ['window.enter-fullscreen'],
  ['window.dock', { side: 'left' }],
  ['window.undock'],
])("%s has no effect on a widget that doesn't allow it", async (action, args) => {
  const { calls, open } = await createDesk();
  const { act, record, echoes } = await open('fixed');
  const before = record();
  await act(action, args);
  expect([record(), calls, echoes]).toEqual([before, [], []]);
});

test('a widget type remembers its last window position, unless it opens in full screen', async () => {
  const { hub, open } = await createDesk();
  const remembered = (name: string) => hub.widgets.types.get().find((entry) => entry.type === name)?.position;
  await (await open('dice')).act('window.move', { x: 5, y: 6 });
  await (await open('overlay')).act('window.move', { x: 5, y: 6 });
  expect([remembered('dice'), remembered('overlay')]).toEqual([{ x: 5, y: 6 }, undefined]);
});

test('a widget can open, focus and close another widget by its id', async () => {
  const { hub, calls, open } = await createDesk();
  const ids = () => hub.widgets.getAll().map(({ instanceId }) => instanceId);
  const { act, instanceId } = await open('dice');
  await hub.widgets.addOfType('dice', { instanceId: 12 });
  await act('window.focus', { instanceId: 'dice-12' });
  expect(calls.at(-1)).toEqual(['focusWidget', 'dice-12']);

  await act('window.open-new', { instanceId: 2, tags: ['a'] });
  await expect.poll(ids).toEqual([instanceId, 'dice-12', 'dice-2']);
  expect(hub.widgets.getInstance('dice-2')?.tags).toEqual(['a']);
  for (const named of [2, 'dice-2']) {
    await act('window.open-new', { instanceId: named });
    expect(calls.at(-1)).toEqual(['focusWidget', 'dice-2']);
  }
  await act('window.close', { instanceId: 'dice-2' });
  await expect.poll(ids).toEqual([instanceId, 'dice-12']);
  expect(await act('window.move', { x: 1, y: 1 })).toBeUndefined();
  await act('window.close-all', { excludeTypes: ['dice'] });
  expect(ids()).toHaveLength(2);
  hub.widgets.removeAll();
  await expect.poll(ids).toEqual([]);
});

test('the presenter gets the state and its changes, except the changes that it made itself', async () => {
  const { hub, openPresenter, openWidget, calls, settled } = await createDesk();
  const slots: unknown[] = [];
  hub.presenter.onAttach(({ state }) => slots.push(state));
  hub.presenter.onDetach(({ state }) => slots.push(state));
  const { client, channelId } = await openPresenter();
  const heard: string[] = [];
  client.subscribe(`local/presenter/${channelId}`, ({ type, data }) => {
    for (const { path } of (data as { patches: { path: string[] }[] }).patches) heard.push(`${type} ${path}`);
  });
  const { state, info } = await client.invokeHub<{ state: object; info: object }>('presenter.get-state');
  expect(state).toMatchObject({ types: widgetTypes, widgets: [] });
  expect(info).toEqual(hub.info.getState());

  const { instanceId } = await client.invokeHub<{ instanceId: string }>('presenter.widgets.addOfType', {
    type: 'dice',
  });
  await settled();
  expect(heard).toContain('presenter.patches widgets');
  heard.length = 0;
  expect(await client.invokeHub('presenter.windows.move', { instanceId, x: 3, y: 4 })).toEqual({ ok: true });
  await client.invokeHub('presenter.widgets.types.reorder', { orderedTypeNames: ['overlay', 'overlay', 'dice'] });
  await settled();
  expect(heard).toEqual([]);
  expect(calls).toContainEqual(['moveWidget', instanceId, { x: 3, y: 4 }]);
  expect(hub.widgets.types.get().map((entry) => entry.type)).toEqual(['overlay', 'dice', 'fixed']);
  await expect(client.invokeHub('presenter.widgets.types.reorder', { orderedTypeNames: ['slides'] })).rejects.toThrow(
    'unknown widget type "slides"',
  );

  hub.widgets.applyWindowPatch(instanceId, { position: { x: 9, y: 9 } });
  hub.setLocale('fr');
  await settled();
  expect(heard).toEqual(expect.arrayContaining(['presenter.patches widgets', 'presenter.info-patches locale']));

  const widget = await openWidget('fixed', new SyncedStore({ channel: 'x' }));
  await expect(widget.plugins[0].invokeHub('presenter.get-state')).rejects.toMatchObject({ code: 'INVOKE_NO_HANDLER' });
  await expect(hub.presenter.open()).rejects.toThrow('Presenter already open; pass { replace: true } to replace it');
  const { channelId: next } = await hub.presenter.open({ replace: true });
  expect(next).not.toBe(channelId);
  expect(slots).toEqual(['attached', 'detached']);
});
