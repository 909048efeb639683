// @vitest-environment jsdom
import { cleanup, render, renderHook, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getAppLocale, LocalizationProvider, type SuiteMessageId, suiteMessages, useFormatter } from '#i18n/suite';
import { getSystemLanguages } from './locale.ts';

/**
 * The spy lasts for the whole file, so its calls and behavior are reset before each test.
 */
const log = vi.spyOn(console, 'error');

beforeEach(() => {
  // Keeps expected errors out of the output, while their calls are still recorded.
  log.mockReset().mockImplementation(() => {});
  // Without languages, the navigator adds nothing, so only the passed argument decides the locale.
  webViewPrefers();
});
afterEach(cleanup);

function systemPrefers(languages: string): void {
  vi.stubGlobal('deskhost', { getProcessArguments: () => [`--preferred-languages=${languages}`] });
}

/**
 * As in a browser, `language` is the first of `languages`. Without arguments it is undefined,
 * which getSystemLanguages skips.
 */
function webViewPrefers(...languages: string[]): void {
  vi.stubGlobal('navigator', { languages, language: languages[0] });
}

// Exact codes win, and case matters: "en-gb" is no known code, so its language "en" is used. "arn"
// must not be taken for "ar" just because it starts with it. "no" and "in" are known but old, so
// they are mapped to "nb" and "id". An unknown first choice gives way to the next one, as "fil-PH"
// does to "fr".
test.each([
  ['en-GB', 'en-GB'],
  ['en-gb', 'en'],
  ['en-AU', 'en'],
  ['pt-BR', 'pt'],
  ['fr-FR', 'fr'],
  ['de', 'de'],
  ['ar-EG', 'ar'],
  ['arn-CL', 'en'],
  ['fil-PH,fr', 'fr'],
  ['nn-NO', 'en'],
  ['no-NO', 'nb'],
  ['in-ID', 'id'],
  ['zh-CN', 'en'],
  ['zh-CN,fr-FR', 'fr'],
  ['en-US,ar', 'en'],
  ['en-GB, fr', 'en-GB'],
])('a system that prefers %s gets the locale %s', (languages, locale) => {
  systemPrefers(languages);
  expect(getAppLocale()).toBe(locale);
  expect(log).not.toHaveBeenCalled();
});

// The set keeps the first place of each language: the argument gives "de" and "en", and the
// navigator adds only "en-US".
test('the languages of the web view are added without duplicates', () => {
  systemPrefers('de,en,de');
  webViewPrefers('en-US', 'de');
  expect(getSystemLanguages()).toEqual(['de', 'en', 'en-US']);
});

// In both cases no languages are passed. "zh-CN" isn't a language of the suite, so "cs-CZ" decides
// and gives "cs".
test.each([
  ['an empty argument', () => systemPrefers('')],
  ['no bridge', () => vi.stubGlobal('deskhost', undefined)],
])('with %s, the language of the web view is used and an error is logged', (_, arrange) => {
  arrange();
  webViewPrefers('zh-CN', 'cs-CZ');
  expect(getAppLocale()).toBe('cs');
  expect(log.mock.calls).toEqual([['Preferred languages not found in arguments']]);
});

/**
 * The order matches the expected texts below: the first two ids vary with the language, and the
 * other three give the same result in each row.
 */
const texts: SuiteMessageId[] = [
  'signin.signin',
  'controls.color.primary',
  'signin.title.main',
  'menu.dnd.zone.main',
  'controls.color',
];

test.each([
  ['en', 'auto', 'en', 'Sign in', 'Color one'],
  ['en-GB', 'auto', 'en-GB', 'Sign in', 'Colour one'],
  ['ar-EG', 'rtl', 'ar', 'تسجيل الدخول', 'اللون الأول'],
  ['vi', 'auto', 'vi', 'Đăng nhập', 'Màu thứ nhất'],
])('in %s, the direction is %s and missing texts are English', async (languages, direction, spoken, signIn, colour) => {
  systemPrefers(languages);
  // Waits for the texts before rendering, because the hook's result is read right after renderHook
  // returns.
  await suiteMessages.texts(getAppLocale());
  const { formatMessage } = renderHook(useFormatter, { wrapper: LocalizationProvider }).result.current;
  expect(document.documentElement).toMatchObject({ dir: direction, lang: spoken });
  expect(texts.map((id) => formatMessage({ id }))).toEqual([signIn, colour, 'Quilvane Tessaro', 'Main menu', '']);
});

test('the direction of the page is set before its content renders', async () => {
  systemPrefers('ar');
  await suiteMessages.texts('ar');
  // Clears what an earlier test may have set, so that "rtl" can come only from this render.
  document.documentElement.dir = '';
  render(
    <LocalizationProvider>
      <Direction />
    </LocalizationProvider>,
  );
  expect(screen.getByText('rtl')).toBeTruthy();
});

/**
 * Reads the direction while rendering, so a provider that set it in an effect would fail the test.
 */
function Direction() {
  return document.documentElement.dir;
}
