import type { ReactNode } from 'react';
import { isLocaleRTL, setDocumentDir } from '#common';
import { FormatterProvider, readTexts } from '#i18n';
import { getAppLocale } from './locale.ts';
import { suiteMessages } from './messages.ts';

/** Gives a page of the suite its texts in the user's language, with English below them, and its text direction. */
export function LocalizationProvider({ children }: { children?: ReactNode }) {
  const locale = getAppLocale();
  // Set while rendering: content that measures itself must find the direction in place.
  setDocumentDir(isLocaleRTL(locale) ? 'rtl' : 'auto');
  const messages = readTexts(suiteMessages.texts(locale));
  // A screen reader must know which language the texts are in.
  document.documentElement.lang = messages['language.code']!;
  return (
    <FormatterProvider locale={locale} messages={messages}>
      {children}
    </FormatterProvider>
  );
}
