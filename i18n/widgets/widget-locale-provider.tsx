import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { isRightToLeftLocale } from '#common';
import { type CatalogFamily, FormatterProvider, getCatalogCode } from '#i18n';

export interface WidgetLocale {
  /** The language of the texts. */
  locale: string;
  /** The language that the hub has requested. It decides the text direction even if the widget has no texts in it. */
  requestedLocale: string;
  isRtl: boolean;
}

export interface WidgetLocaleProviderProps {
  /** The language in the widget's instance record of the hub. */
  requestedLocale: string | undefined;
  messages: CatalogFamily;
  children?: ReactNode;
}

export function WidgetLocaleProvider({ requestedLocale = 'en', messages, children }: WidgetLocaleProviderProps) {
  const locale = messages.languageFor(getCatalogCode(requestedLocale));
  const isRtl = isRightToLeftLocale(requestedLocale);
  const widgetLocale = useMemo(() => ({ locale, requestedLocale, isRtl }), [locale, requestedLocale, isRtl]);
  return (
    <FormatterProvider locale={locale} direction={isRtl ? 'rtl' : 'ltr'} messages={messages.texts(locale)}>
      <WidgetLocaleContext value={widgetLocale}>{children}</WidgetLocaleContext>
    </FormatterProvider>
  );
}

export function useWidgetLocale(): WidgetLocale {
  return useContext(WidgetLocaleContext);
}

const WidgetLocaleContext = createContext<WidgetLocale>({ locale: 'en', requestedLocale: 'en', isRtl: false });
