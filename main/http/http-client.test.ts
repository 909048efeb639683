import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Cloud, type FailRule, startCloud } from '#platform/cloud';
import { readLog } from '../account/account.fixture.ts';
import { HttpClient, type HttpError, UserAgentHolder } from './index.ts';

const path = '/tessaro/config.json';
let cloud: Cloud;
let log: () => string;

beforeAll(async () => {
  cloud = await startCloud();
});
afterAll(() => cloud.stop());
beforeEach(() => {
  log = readLog();
});

test.each<[string, FailRule, tries: number, error: Partial<HttpError>]>([
  ['a rejected request isn’t repeated', { answer: 404 }, 1, { status: 404 }],
  [
    'a request with an expired refresh token isn’t repeated, although the status is 500',
    { answer: 500, body: { errorCode: 'quilvane.oidc.server_error' } },
    1,
    { status: 500, errorCode: 'quilvane.oidc.server_error' },
  ],
  ['after another server error, a request is repeated once', { answer: 503 }, 2, { status: 503 }],
  [
    'after a broken connection, a request is repeated once',
    { answer: 'hang-up' },
    2,
    { status: undefined, code: 'ERR_NETWORK' },
  ],
  [
    'after a timeout, a request is repeated once',
    { answer: 'silence' },
    2,
    { status: undefined, code: 'ECONNABORTED' },
  ],
])('%s', async (_, rule, tries, error) => {
  const takeBack = cloud.fail({ ...rule, path });
  const before = cloud.requests(path).length;
  const request = { baseUrl: cloud.settings.clientConfigHosts!.dev!, path, query: { token: 'secret' } };
  const client = new HttpClient(rule.answer === 'silence' ? { timeLimit: 200 } : {});
  await expect(client.request(request)).rejects.toMatchObject(error);
  takeBack();
  expect(cloud.requests(path).length - before).toBe(tries);
  expect(log().includes('Retry count: 1')).toBe(tries === 2);
  expect(log()).toContain(path);
  expect(log()).not.toContain('secret');
});

test('the second attempt can succeed, and contains the user agent', async () => {
  UserAgentHolder.getInstance().userAgent = 'Tessaro/1';
  cloud.fail({ answer: 503, path, times: 1 });
  const baseUrl = `${cloud.settings.clientConfigHosts!.dev}/`;
  const { status, body } = await new HttpClient().request<{ config?: unknown[] }>({ baseUrl, path });
  UserAgentHolder.getInstance().userAgent = null;
  expect([status, body?.config?.length]).toEqual([200, 2]);
  expect(cloud.requests(path).at(-1)?.headers['user-agent']).toBe('Tessaro/1');
});

test('an unreachable server has its own error code', async () => {
  const closed = await startCloud();
  await closed.stop();
  const request = { baseUrl: closed.settings.clientConfigHosts!.dev!, path };
  await expect(new HttpClient().request(request)).rejects.toMatchObject({ code: 'ECONNREFUSED' });
});
