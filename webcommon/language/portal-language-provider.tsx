import { type ReactNode, useLayoutEffect } from 'react';
import { RtlProvider } from '#design';
import { type CatalogFamily, FormatterProvider, getBrowserLanguage } from '#i18n';
import { tavloMessages } from '#i18n/design';
import { portalMessages } from '#i18n/portal';

interface Props {
  /** The language that the app asks for; without one the browser's. */
  locale?: string;
  /** The app's own texts, laid over those that all apps share. */
  texts: CatalogFamily;
  children: ReactNode;
}

/**
 * The texts, the font and the direction of a whole page. A language that the shared texts don't speak, such as Romanian,
 * leaves the app its own texts and has plurals, numbers and all else in English.
 */
export function PortalLanguageProvider({ locale, texts, children }: Props) {
  const { language, layers } = textsFor(locale || getBrowserLanguage(), texts);
  useLayoutEffect(() => {
    document.documentElement.lang = language;
    document.body.style.fontFamily = bodyFont(language);
  }, [language]);
  return (
    <FormatterProvider key={language} locale={language} messages={layers}>
      <RtlProvider>{children}</RtlProvider>
    </FormatterProvider>
  );
}

/** Brings all texts of a page, so that it is drawn at once. */
export async function loadTexts(locale: string, texts: CatalogFamily): Promise<void> {
  await Promise.all(textsFor(locale, texts).layers);
}

function textsFor(locale: string, texts: CatalogFamily) {
  const language = portalMessages.languageFor(locale);
  return {
    language,
    layers: [portalMessages, tavloMessages].map((family) => family.texts(language)).concat(texts.texts(locale)),
  };
}

/** The letters that "Noto Sans" itself lacks come from a family of their own. */
const fonts: Readonly<Record<string, string>> = {
  ar: '"Noto Sans Arabic", ',
  ja: '"Noto Sans JP", ',
  th: '"Noto Sans Thai", ',
};

export function bodyFont(language: string): string {
  return `${fonts[language] ?? ''}"Noto Sans", sans-serif`;
}
