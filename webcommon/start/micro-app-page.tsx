import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { PortalLanguageProvider } from '../language/index.ts';
import type { DesktopStart } from './desktop-start.ts';

interface Props<Config extends object> {
  start: DesktopStart<Config>;
  /** Called with the settings before the app is first drawn. */
  onRestored(config: Config, formatter: Formatter): void;
  children: ReactNode;
}

/** Draws the app in the suite's language once its settings are loaded, and reports that to the host. */
export function MicroAppPage<Config extends object>({ start, ...others }: Props<Config>) {
  const language = useStore(start.state, ({ currentLang }) => currentLang);
  // The host covers the app until then, so an empty page isn't visible.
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
