import { expect, test } from 'vitest';
import { withoutQueryValues } from '#common';

test.each([
  ['suite://token?code=secret&region=us#state=secret', 'suite://token?code=…&region=…#state=…'],
  ['suite://token#id_token=secret', 'suite://token#id_token=…'],
  ['https://app.example/a=b#/signin', 'https://app.example/a=b#/signin'],
])('%s is logged as %s', (address, logged) => expect(withoutQueryValues(address)).toBe(logged));
