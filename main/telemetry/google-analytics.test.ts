import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HttpError } from '../http/index.ts';
import { Ga4BatchHandler, nextBatch } from './ga4-batch-handler.ts';
import type { Ga4Payload } from './ga4-client.ts';
import { toEventName, toParamName } from './ga4-names.ts';
import { TelemetryGoogleAnalytics } from './telemetry-google-analytics.ts';

const START = 1_800_000_000_000;

beforeEach(() => {
  vi.useFakeTimers({ now: START });
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ['Sign in Launched', 'sign_in_launched', 'sign_in_launched'],
  ['3D View', 'e_3d_view', 'p_3d_view'],
  ['Error', 'app_error', 'error'],
  ['GA Session', 'ga_session', 'p_ga_session'],
  ['', 'e_', 'p_'],
  ['x'.repeat(50), 'x'.repeat(40), 'x'.repeat(40)],
])('"%s" becomes a valid name for Google Analytics', (name, event, param) => {
  expect([toEventName(name), toParamName(name)]).toEqual([event, param]);
});

function startTracking() {
  const sent: Ga4Payload[] = [];
  const config = { measurementId: 'm', apiSecret: 's', baseUrl: 'https://collector.example' };
  const analytics = new TelemetryGoogleAnalytics(config, {
    add: (payload) => void sent.push(payload),
    stop: async () => {},
  });
  return { analytics, sent, events: () => sent.flatMap(({ events }) => events) };
}

test('a session ends after half an hour without events', () => {
  const { analytics, events } = startTracking();
  const track = (wait: number) => {
    vi.advanceTimersByTime(wait);
    analytics.track('dice_rolled', { numberOfDice: 2 });
  };
  track(0);
  track(250);
  track(1_799_999);
  track(1_800_000);
  const session = START / 1000;
  expect(events().map(({ params }) => [params.session_id, params.engagement_time_msec])).toEqual([
    [session, 1],
    [session, 250],
    [session, 60_000],
    [session + 3600, 1],
  ]);
  expect(events()[0]).toMatchObject({ name: 'dice_rolled', params: { numberofdice: 2, count: 2, int_count: 2 } });
});

test('only the name of an unlisted event is collected, and nothing of a blacklisted one', () => {
  const { analytics, events } = startTracking();
  analytics.setBlacklistedEvents(['menu_icon_launched']);
  analytics.track('Menu Icon Launched', { icon_name: 'Dice' });
  analytics.track('Spinner Closed', { pupils: ['Ada'] });
  expect(events()).toEqual([{ name: 'filtered_out_events', params: { name: 'spinner_closed' } }]);
});

test('each event keeps the user and the properties from the time when it happened', () => {
  const { analytics, sent } = startTracking();
  analytics.setUserId('ada');
  analytics.addSuperProperty('Signed In', true, true);
  analytics.addSuperProperty('Battery Level', 3, true);
  analytics.track('Sign in Launched');
  analytics.setUserId();
  analytics.addSuperProperty('Signed In', false, true);
  analytics.track('Sign in Launched');
  expect(sent.map(({ user_id, user_properties }) => [user_id, user_properties])).toEqual([
    ['ada', { signed_in: { value: 'true' } }],
    [undefined, { signed_in: { value: 'false' } }],
  ]);
  expect(nextBatch(sent)).toEqual([sent[0]]);
});

const body = (name: string): Ga4Payload => ({ client_id: 'c', events: [{ name, params: {} }] });
const namesOf = (payloads: readonly Ga4Payload[]) => payloads.map(({ events }) => events[0]!.name).join(' ');

test('events are kept while there is no network, and a rejected event doesn’t block others', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const sent: string[] = [];
  let answer: HttpError | undefined = new HttpError('No network', { code: 'ECONNREFUSED' });
  const handler = new Ga4BatchHandler({
    async sendWithRetry(payloads) {
      if (answer) throw answer;
      sent.push(namesOf(payloads));
    },
  });
  handler.add(body('a'));
  handler.add(body('b'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(handler.size).toBe(2);
  answer = new HttpError('Refused', { status: 400 });
  await vi.advanceTimersByTimeAsync(5000);
  expect(handler.size).toBe(0);
  expect(log).toHaveBeenCalledOnce();
  answer = undefined;
  for (let index = 0; index < 30; index += 1) handler.add(body(`${index}`));
  await handler.stop();
  expect(sent.map((names) => names.split(' ').length)).toEqual([20, 10]);
});
