import { expect, test } from 'vitest';
import { CloudRequests } from './cloud-requests.ts';

const own = 'tessaro-suite://pages';
const cloud = 'https://api.example/graphql';

function open() {
  const pages = { isOwnOrigin: (origin: string | undefined) => origin === own };
  return new CloudRequests(pages, (url) => url.startsWith('https://api.example/'));
}

const answered = (origin: string) => ({ 'Access-Control-Allow-Origin': [origin], Vary: ['Origin'] });

test.each([
  ["an own page's request to the cloud has the origin of a file", own, cloud, 'null', own],
  ["an own page's request to another server keeps its origin", own, 'https://evil.example/', own, undefined],
  [
    "another page's request to the cloud keeps its origin",
    'https://evil.example',
    cloud,
    'https://evil.example',
    undefined,
  ],
])('%s', (_, origin, url, sent, allowed) => {
  const requests = open();
  expect(requests.leave(7, url, { Origin: origin })).toEqual({ Origin: sent });
  expect(requests.arrive(7, answered('null'))).toEqual(allowed && answered(allowed));
});

test('a refusal of the cloud stays a refusal, and a redirect to another server grants no access to that server', () => {
  const requests = open();
  requests.leave(1, cloud, { origin: own });
  expect(requests.arrive(1, answered('https://portal.example'))).toEqual(answered('https://portal.example'));
  requests.leave(1, 'https://evil.example/', { origin: 'null' });
  expect(requests.arrive(1, answered('null'))).toBeUndefined();
});
