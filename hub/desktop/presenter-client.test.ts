/*
 * Runs a hub and a PresenterClient against each other over a simulated page, and checks that both
 * ends agree on widgets, types, titles and locale. The tests build their pair with createPresenter
 * and then connect, because adding a widget is rejected before that. State sent by the hub arrives
 * later and is therefore polled, whereas changes that the client applies itself are read without
 * waiting.
 */
import { expect, onTestFinished, test } from 'vitest';
import { WebCryptoAdapter } from '#hub';
import { PresenterClient } from '#hub/presenter';
import { widgetType } from '../stores/widget-types.fixture.ts';
import { startHub, TestPage } from './hub-desk.fixture.ts';

const widgetTypes = ['coin-counter', 'dice', 'spotlight', 'revealer'].map((type) => widgetType(type));

async function createPresenter() {
  const { hub, ipc } = await startHub({ widgetTypes });
  // The channel has to be opened first, because both the hub's binding and the client need its id.
  const { channelId } = await hub.presenter.open();
  const page = new TestPage(ipc);
  hub.bindPresenterPeer(channelId, page);
  const transport = page.transport('PRESENTER');
  const presenter = new PresenterClient({ channelId, transport, cryptoAdapter: new WebCryptoAdapter() });
  onTestFinished(() => presenter.destroy());
  const typeNames = () => presenter.widgets.types.getAll().map(({ type }) => type);
  return { hub, presenter, typeNames };
}

test("the presenter follows the hub's state and can add, rename and remove widgets", async () => {
  const { hub, presenter, typeNames } = await createPresenter();
  await expect(presenter.widgets.addOfType('dice')).rejects.toThrow('not connected; call connect() first');
  let early: Promise<string> | undefined;
  // This callback runs while connect() is still under way, so the call falls in the middle of
  // connecting. The rejection is turned into its message at once, so that it can be compared later
  // and doesn't count as unhandled.
  hub.presenter.onAttach(() => {
    early = presenter.widgets.addOfType('dice').catch(({ message }) => message);
  });
  await presenter.connect();
  expect(await early).toContain('not connected');
  expect(typeNames()).toEqual(['coin-counter', 'dice', 'spotlight', 'revealer']);
  const id = await presenter.widgets.addOfType('dice');
  await expect.poll(() => presenter.widgets.getAll()).toMatchObject([{ instanceId: id }]);

  await presenter.windows.setTitle(id, 'Two dice');
  await expect.poll(() => presenter.widgets.getAll()[0]?.name).toBe('Two dice');
  hub.setLocale('de');
  await expect.poll(() => presenter.info.getState()).toMatchObject({ locale: 'de', hubId: hub.hubId });
  await presenter.widgets.remove(id);
  await expect.poll(() => presenter.widgets.getAll()).toEqual([]);
});

test('the presenter applies its own changes at once', async () => {
  const { hub, presenter, typeNames } = await createPresenter();
  await presenter.connect();
  const id = await presenter.widgets.addOfType('dice');
  await expect.poll(() => presenter.widgets.getAll().length).toBe(1);

  // The promises are collected instead of awaited, so the expectations below run before the hub
  // can have answered.
  const moved = presenter.windows.settleMove(id, 30, 40);
  expect(presenter.widgets.getAll()[0]?.position).toEqual({ x: 30, y: 40 });
  const resized = presenter.windows.settleResize(id, { width: 300, height: 200 });
  expect(presenter.widgets.getAll()[0]?.size).toEqual({ width: 300, height: 200 });
  // The repeated 'revealer' counts once, at its first place. The types that aren't named follow in
  // their former order: coin-counter, then spotlight.
  const reordered = presenter.widgets.types.settleReorder(['revealer', 'dice', 'revealer']);
  const order = ['revealer', 'dice', 'coin-counter', 'spotlight'];
  expect(typeNames()).toEqual(order);
  await Promise.all([moved, resized, reordered]);
  expect(hub.widgets.getInstance(id)).toMatchObject({
    position: { x: 30, y: 40 },
    size: { width: 300, height: 200 },
  });
  expect(hub.widgets.types.get().map(({ type }) => type)).toEqual(order);

  // The unknown 'nobody' is ignored. Only 'spotlight' moves to the front, and the other three keep
  // their order.
  presenter.widgets.types.applyReorder(['nobody', 'spotlight']);
  expect(typeNames()).toEqual(['spotlight', 'revealer', 'dice', 'coin-counter']);
});

test('a widget added while the presenter connects appears exactly once', async () => {
  const { hub, presenter } = await createPresenter();
  // One widget is added during the attaching and one alongside connect(), so either could be
  // missed or arrive twice. Comparing the full list of ids with the hub's reveals both.
  hub.presenter.onAttach(() => void hub.widgets.addOfType('dice'));
  await Promise.all([presenter.connect(), hub.widgets.addOfType('spotlight')]);
  const ids = () => hub.widgets.getAll().map(({ instanceId }) => instanceId);
  await expect.poll(() => ids().length).toBe(2);
  await expect.poll(() => presenter.widgets.getAll().map(({ instanceId }) => instanceId)).toEqual(ids());
});
