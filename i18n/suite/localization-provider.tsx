import type { ReactNode } from 'react';
import { isLocaleRTL, setDocumentDir } from '#common';
import { FormatterProvider, readTexts } from '#i18n';
import { getAppLocale } from './locale.ts';
import { suiteMessages } from './messages.ts';

/**
 * Provides a suite page's texts in the user's language, with English for missing ones, and sets the page's text
 * direction.
 */
export function LocalizationProvider({ children }: { children?: ReactNode }) {
  const locale = getAppLocale();
  // Set during rendering, because content that measures itself needs the right direction.
  setDocumentDir(isLocaleRTL(locale) ? 'rtl' : 'auto');
  const messages = readTexts(suiteMessages.texts(locale));
  // Tells screen readers the language of the texts.
  document.documentElement.lang = messages['language.code']!;
  return (
    <FormatterProvider locale={locale} messages={messages}>
      {children}
    </FormatterProvider>
  );
}
