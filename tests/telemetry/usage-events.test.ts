import { expect, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';

const stage = new CloudStage();

test('usage events of a signed-in teacher are sent to the analytics server', async () => {
  const { screen, launcher, suite } = await stage.startSignedIn();
  await launcher.locator('#AppTimer').click();
  await suite.stop();
  await screen.close();
  const bodies = stage.cloud.requests('/mp/collect').map(({ body }) => String(body));
  expect(bodies.join()).toContain('"signed_in":{"value":"true"}');
  expect(bodies.join()).toMatch(/"name":"(menu_icon_launched|filtered_out_events)"/);
});
