// @vitest-environment jsdom
import { cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { catalogFamily, useFormatterOf } from '#i18n';
import { useWidgetLocale, WidgetLocaleProvider } from '#i18n/widgets';

afterEach(cleanup);

/**
 * No files are needed, because the test checks only the chosen language and the direction, not
 * translated texts.
 */
const messages = catalogFamily({ english: { roll: 'Roll' }, languages: ['en', 'en-GB', 'ar', 'es'], files: {} });

// The direction follows the requested language, not that of the texts: "he-IL" gets English texts
// but runs right to left. An undefined locale takes the provider's default, "en".
test.each([
  ['en-US', 'en', false],
  ['en-GB', 'en-GB', false],
  ['es-ES', 'es', false],
  ['ar-EG', 'ar', true],
  ['he-IL', 'en', true],
  ['ko', 'en', false],
  [undefined, 'en', false],
])('a widget with the requested locale %s uses %s, right to left: %s', (requestedLocale, locale, isRtl) => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <WidgetLocaleProvider requestedLocale={requestedLocale} messages={messages}>
      {children}
    </WidgetLocaleProvider>
  );
  // Both hooks run in one render, so they read the same provider.
  const { result } = renderHook(() => [useWidgetLocale(), useFormatterOf<typeof messages>()], { wrapper });
  expect(result.current).toMatchObject([
    { locale, isRtl },
    { locale, direction: isRtl ? 'rtl' : 'ltr' },
  ]);
});
