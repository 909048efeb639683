/*
 * Checks how the language gets into custom policy links and into the default support and policy
 * pages.
 */
import { expect, test } from 'vitest';
import { policyPages, supportPages } from './footer-links.ts';

// An address that already names a language keeps it. Otherwise the parameter joins an existing
// query with "&" and goes before the fragment, where the server can still see it.
test.each([
  ['https://a.example/terms', 'https://a.example/terms?lang=de'],
  ['https://a.example/terms?lang=fr', 'https://a.example/terms?lang=fr'],
  ['https://a.example/terms?version=2', 'https://a.example/terms?version=2&lang=de'],
  ['https://a.example/terms#use', 'https://a.example/terms?lang=de#use'],
])('the custom policy link %s becomes %s in German', (given, expected) => {
  expect(policyPages({ termsLink: given, privacyLink: given }, 'de')).toMatchObject({
    termsLink: expected,
    privacyLink: expected,
  });
});

test('the default support and policy links include the language, except the privacy policy', () => {
  expect(supportPages('de').community).toMatch(/\/s\/community\?lang=de$/);
  expect(supportPages('de').contact).toMatch(/\/s\/contact-us\?language=de$/);
  const policies = policyPages({}, 'de');
  expect(policies.cookieLink).toMatch(/\/cookie-policy\?lang=de$/);
  // The pattern ends at the slash, so an added query would fail here.
  expect(policies.privacyLink).toMatch(/\/legal\/privacy-policy\/$/);
});
