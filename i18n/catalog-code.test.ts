import { expect, test } from 'vitest';
import { getCatalogCode } from '#i18n';

test.each([
  ['zh-Hans-CN', 'zh-CN'],
  ['zh-Hans-HK', 'zh-CN'],
  ['zh-SG', 'zh-CN'],
  ['zh', 'zh-CN'],
  ['zh-Hant-CN', 'zh-TW'],
  ['zh-Hant-TW', 'zh-TW'],
  ['zh-hk', 'zh-TW'],
  ['EN-GB', 'en-GB'],
  ['en-GB-oxendict', 'en'],
  ['de-AT', 'de'],
  ['pt-BR', 'pt-BR'],
  ['pt-br', 'pt'],
])('the language tag %s selects the catalog %s', (tag, code) =>
  expect(getCatalogCode(tag, ['en-GB', 'pt-BR', 'zh-CN'])).toBe(code),
);
