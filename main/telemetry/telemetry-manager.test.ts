import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Cloud, startCloud } from '#platform/cloud';
import { openAccount, readLog } from '../account/account.fixture.ts';
import { VersionManager } from '../versions/index.ts';
import { TelemetryManager, telemetryGenerator } from './index.ts';

let cloud: Cloud;

beforeAll(async () => {
  cloud = await startCloud();
});
afterAll(() => cloud.stop());

test('events also contain a panel that was found before the cloud responded', async () => {
  readLog();
  const manager = new TelemetryManager(new VersionManager(), openAccount(cloud));
  const ready = manager.initialize();
  manager.showPanel('SV40S');
  await ready;
  telemetryGenerator.track('Orrin Button Invoked');
  await manager.release();
  const bodies = cloud.requests('/mp/collect').map(({ body }) => String(body));
  expect(bodies).toEqual([expect.stringContaining('"panel_product_name":{"value":"SV40S"}')]);
});
