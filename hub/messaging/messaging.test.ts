/*
 * Runs a hub and a page against each other over a directly connected pair of transports, and
 * checks calls, topics and pings in one connection.
 */
import { afterEach, expect, test } from 'vitest';
import { MessageTransportDirect, MessagingClient, MessagingService, WebCryptoAdapter } from '#hub';

const services: MessagingService[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it returns it, so no service is destroyed again after a later
  // test.
  for (const service of services.splice(0)) service.destroy();
});

test('a peer connects, calls and is called, subscribes and hears what others publish', async () => {
  const [hubSide, pageSide] = MessageTransportDirect.createPair();
  const hub = new MessagingService({ transport: hubSide, cryptoAdapter: new WebCryptoAdapter(), name: 'hub' });
  const page = new MessagingClient({ transport: pageSide, cryptoAdapter: new WebCryptoAdapter(), name: 'page' });
  services.push(hub, page);
  await hub.initialize();
  hub.handle('add', ({ a, b }) => a + b);
  await hub.openChannel('dice-1');
  const heard: unknown[] = [];
  // Subscribed before connecting, so this also covers passing on earlier subscriptions.
  page.subscribe('weather', ({ data }) => heard.push(data));
  expect(await page.initialize(undefined, { channelId: 'dice-1' })).toBe('dice-1');
  expect(await page.invokeHub('add', { a: 1, b: 2 })).toBe(3);
  hub.publish('weather', 'weather.changed', { sun: true });
  // `publish` doesn't wait for delivery, hence the polling.
  await expect.poll(() => heard).toEqual([{ sun: true }]);
  expect(await hub.pingChannel('dice-1')).toBe(true);
});
