import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { PortalLanguageProvider } from '../language/index.ts';
import type { DesktopStart } from './desktop-start.ts';

interface Props<Config extends object> {
  start: DesktopStart<Config>;
  /** Takes the settings, before anything is drawn from them. */
  onRestored(config: Config, formatter: Formatter): void;
  children: ReactNode;
}

/** Draws the app in the suite's language as soon as its settings are there, and tells the host when it stands. */
export function MicroAppPage<Config extends object>({ start, ...others }: Props<Config>) {
  const language = useStore(start.state, ({ currentLang }) => currentLang);
  // The host covers the app until it reports, so nobody misses a first page in another language.
  if (!language) return null;
  return (
    <PortalLanguageProvider locale={language} texts={start.app.texts}>
      <RestoredApp start={start} {...others} />
    </PortalLanguageProvider>
  );
}

function RestoredApp<Config extends object>({ start, onRestored, children }: Props<Config>) {
  const formatter = useFormatterOf<CatalogFamily>();
  const [isRestored, setRestored] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the settings are restored once
  useEffect(() => {
    start.restore(formatter).then((config) => {
      if (!config) return;
      onRestored(config, formatter);
      setRestored(true);
    });
  }, []);
  useEffect(() => {
    if (isRestored) start.reportLoaded();
  }, [isRestored, start]);
  return isRestored ? children : null;
}
