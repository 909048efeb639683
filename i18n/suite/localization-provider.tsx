import { type ReactNode, useMemo } from 'react';
import { isLocaleRTL, setDocumentDir } from '#common';
import { FormatterProvider } from '../formatter-provider.tsx';
import { getAppLocale, Locale } from './locale.ts';
import { getLocaleMessages, languageOfTexts } from './messages.ts';

/** Gives a page of the suite its texts in the user's language, with English below them, and its text direction. */
export function LocalizationProvider({ children }: { children?: ReactNode }) {
  const locale = getAppLocale();
  const messages = useMemo(() => ({ ...getLocaleMessages(Locale.ENGLISH), ...getLocaleMessages(locale) }), [locale]);
  // Set while rendering: content that measures itself must find the direction in place.
  setDocumentDir(isLocaleRTL(locale) ? 'rtl' : 'auto');
  document.documentElement.lang = languageOfTexts(locale);
  return (
    <FormatterProvider locale={locale} messages={messages}>
      {children}
    </FormatterProvider>
  );
}
