/*
 * Runs `framingRule` on one pair of headers at a time and compares the indices of the framing
 * pages it accepts with the expected ones.
 */
import { expect, test } from 'vitest';
import { framingRule } from './framing.ts';

const page = 'https://bank.example/login';
const pages = ['https://bank.example/', 'https://app.partner.example/a', 'https://evil.example/', 'file:///suite/'];

// An explicit port must equal the framing page's, which is 443 by default for https: `:443` fits
// page 1, `:8443` doesn't. A source's path is ignored.
test.each<[policy: string | undefined, older: string | undefined, allowed: readonly number[] | undefined]>([
  [undefined, undefined, undefined],
  ["img-src 'none'", undefined, undefined],
  [undefined, 'DENY', []],
  [undefined, 'SameOrigin', [0]],
  [undefined, 'SAMEORIGIN, ALLOWALL', []],
  [undefined, 'ALLOW-FROM https://evil.example', undefined],
  ["img-src *; Frame-Ancestors 'none'", undefined, []],
  ['frame-ancestors', undefined, []],
  ["frame-ancestors 'self' https://*.partner.example", 'DENY', [0, 1]],
  ['frame-ancestors app.partner.example:443', undefined, [1]],
  ['frame-ancestors app.partner.example:8443', undefined, []],
  ['frame-ancestors http://app.partner.example/path', undefined, [1]],
  ["frame-ancestors *, frame-ancestors 'self'", undefined, [0]],
  ['frame-ancestors https:', undefined, [0, 1, 2]],
  ['frame-ancestors partner.example', undefined, []],
])('the policy %j with the older header %j allows framing by the pages %j', (policy, older, allowed) => {
  const rule = framingRule({ 'content-security-policy': policy, 'x-frame-options': older }, page);
  // Without a restriction the rule is undefined and `&&` passes that on, which keeps it distinct
  // from `[]`, where no page may frame.
  expect(rule && pages.flatMap((framing, index) => (rule(framing) ? [index] : []))).toEqual(allowed);
});
