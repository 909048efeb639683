import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { FormatterProvider, type MessageCatalog } from '#i18n';

export interface WidgetLocale {
  /** The catalog that is shown. */
  locale: string;
  /** What the hub asked for; a widget without its texts still follows its text direction. */
  requestedLocale: string;
  isRtl: boolean;
}

export interface WidgetLocaleProviderProps {
  /** Of the widget's instance record; absent until the hub has answered. */
  requestedLocale: string | undefined;
  fallbackLocale?: string;
  messagesByLocale: Readonly<Record<string, MessageCatalog>>;
  children?: ReactNode;
}

/** Gives a widget its texts in the language that the hub names. */
export function WidgetLocaleProvider({
  requestedLocale,
  fallbackLocale = 'en',
  messagesByLocale,
  children,
}: WidgetLocaleProviderProps) {
  const locale = matchLocale(requestedLocale, Object.keys(messagesByLocale)) ?? fallbackLocale;
  const value = useMemo(
    () => ({ locale, requestedLocale: requestedLocale ?? locale, isRtl: isRightToLeftLocale(locale) }),
    [locale, requestedLocale],
  );
  return (
    <WidgetLocaleContext value={value}>
      <FormatterProvider locale={locale} messages={messagesByLocale[locale] ?? {}}>
        {children}
      </FormatterProvider>
    </WidgetLocaleContext>
  );
}

export function useWidgetLocale(): WidgetLocale {
  return useContext(WidgetLocaleContext);
}

export function isRightToLeftLocale(locale: string): boolean {
  return ['ar', 'fa', 'he', 'ur'].includes(languageOf(locale));
}

const WidgetLocaleContext = createContext<WidgetLocale>({ locale: 'en', requestedLocale: 'en', isRtl: false });

/** The same tag in any case, else the one of its language. */
function matchLocale(requested: string | undefined, known: readonly string[]): string | undefined {
  if (!requested) return undefined;
  const find = (tag: string) => known.find((locale) => locale.toLowerCase() === tag);
  return find(requested.toLowerCase()) ?? find(languageOf(requested));
}

function languageOf(locale: string): string {
  return locale.toLowerCase().split(/[-_]/)[0]!;
}
