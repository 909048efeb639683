import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Cloud, type FailRule, startCloud } from '#platform/cloud';
import { readLog } from '../account/account.fixture.ts';
import { HttpClient, UserAgentHolder } from './index.ts';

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

test.each<[string, FailRule, tries: number, status: number | undefined]>([
  ['what the cloud refuses is not tried again', { answer: 404 }, 1, 404],
  [
    'nor is the expired refresh token that it calls a fault of its own',
    { answer: 500, body: { errorCode: 'quilvane.oidc.server_error' } },
    1,
    500,
  ],
  ['any other fault is, once', { answer: 503 }, 2, 503],
  ['and so is a connection that breaks', { answer: 'hang-up' }, 2, undefined],
  ['and silence', { answer: 'silence' }, 2, undefined],
])('%s', async (_, rule, tries, status) => {
  const takeBack = cloud.fail({ ...rule, path });
  const before = cloud.requests(path).length;
  const request = { baseUrl: cloud.settings.clientConfigHosts!.dev!, path, query: { token: 'secret' } };
  const client = new HttpClient(rule.answer === 'silence' ? { timeLimit: 200 } : {});
  await expect(client.request(request)).rejects.toMatchObject({ status });
  takeBack();
  expect(cloud.requests(path).length - before).toBe(tries);
  expect(log().includes('Retry count: 1')).toBe(tries === 2);
  expect(log()).toContain(path);
  expect(log()).not.toContain('secret');
});

test('the second try may succeed; it says who asks', async () => {
  UserAgentHolder.getInstance().userAgent = 'Tessaro/1';
  cloud.fail({ answer: 503, path, times: 1 });
  const baseUrl = `${cloud.settings.clientConfigHosts!.dev}/`;
  const { status, body } = await new HttpClient().request<{ config?: unknown[] }>({ baseUrl, path });
  UserAgentHolder.getInstance().userAgent = null;
  expect([status, body?.config?.length]).toEqual([200, 2]);
  expect(cloud.requests(path).at(-1)?.headers['user-agent']).toBe('Tessaro/1');
});
