import { expect, test } from 'vitest';
import { linkAddress, withoutQueryValues } from '#common';

test.each([
  ['suite://token?code=secret&region=us#state=secret', 'suite://token?code=…&region=…#state=…'],
  ['suite://token#id_token=secret', 'suite://token#id_token=…'],
  ['https://app.example/a=b#/signin', 'https://app.example/a=b#/signin'],
])('%s is logged as %s', (address, logged) => expect(withoutQueryValues(address)).toBe(logged));

test.each([
  ['https://example.org/a?b=c', 'https://example.org/a?b=c'],
  [' example.org ', 'https://example.org'],
  ['teacher@example.org', 'mailto:teacher@example.org'],
  ['mailto:teacher@example.org', 'mailto:teacher@example.org'],
  ['javascript:alert(1)', undefined],
  ['JavaScript:alert(1)', undefined],
  ['file:///etc/passwd', undefined],
  ['data:text/html,hello', undefined],
  ['', undefined],
])('a link "%s" opens %s', (text, address) => {
  expect(linkAddress(text)).toBe(address);
});
