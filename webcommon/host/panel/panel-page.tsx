import { type ReactNode, useEffect, useState } from 'react';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { LoadingStatus, type PanelPlace, PortalLanguageProvider } from '#webcommon';
import type { PanelApp } from './panel-app.ts';
import './panel-page.css';

interface Props<Config extends PanelPlace> {
  panel: PanelApp<Config>;
  /** Called with the settings before the app is first drawn, and again after another teacher has signed in. */
  onRestored(config: Config, formatter: Formatter): void;
  /** Called when another page has changed the settings of this window. */
  onChanged(config: Config, formatter: Formatter): void;
  children: ReactNode;
}

/** Draws the app in a window of the panel once its settings are loaded. */
export function PanelPage<Config extends PanelPlace>(props: Props<Config>) {
  return (
    <PortalLanguageProvider texts={props.panel.app.texts}>
      <RestoredPage {...props} />
    </PortalLanguageProvider>
  );
}

function RestoredPage<Config extends PanelPlace>({ panel, onRestored, onChanged, children }: Props<Config>) {
  const formatter = useFormatterOf<CatalogFamily>();
  const [isRestored, setRestored] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the start runs only once
  useEffect(() => {
    const stopFollowing = panel.follow((config) => onChanged(config, formatter));
    const stopSignIns = panel.followSignIn((config) => onRestored(config, formatter), formatter);
    const begin = async () => {
      onRestored(await panel.restore(formatter), formatter);
      setRestored(true);
      await panel.window.begin();
    };
    begin().catch((error) => console.error('The window can not begin', error));
    return () => {
      stopFollowing();
      stopSignIns();
    };
  }, []);
  // The account service may take long.
  return isRestored ? (
    children
  ) : (
    <main className="panel-loading">
      <LoadingStatus />
    </main>
  );
}
