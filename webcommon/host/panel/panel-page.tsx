import { type ReactNode, useDeferredValue, useEffect, useLayoutEffect, useState } from 'react';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { focusElement, LoadingStatus, type PanelPlace, PortalLanguageProvider } from '#webcommon';
import type { PanelApp } from './panel-app.ts';
import './panel-page.css';

interface Props<Config extends PanelPlace> {
  panel: PanelApp<Config>;
  /** Called with the settings before the app is first drawn, and again after another teacher has signed in. */
  onRestored(config: Config, formatter: Formatter): void;
  /** Called when another page has changed the settings of this window. */
  onChanged(config: Config, formatter: Formatter): void;
  /** False while something runs that the class should go on seeing when another teacher signs in. By default always true. */
  isAtRest?(): boolean;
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

function RestoredPage<Config extends PanelPlace>(props: Props<Config>) {
  const { panel, onRestored, onChanged, isAtRest = () => true, children } = props;
  const formatter = useFormatterOf<CatalogFamily>();
  const [isRestored, setRestored] = useState(false);
  /** Whether the page still shows the settings of a teacher after whom another one has signed in. */
  const [isOutdated, setOutdated] = useState(false);
  // The page may draw its new settings later than this.
  const wasOutdated = useDeferredValue(isOutdated);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the start runs only once
  useEffect(() => {
    const stopFollowing = panel.follow((config) => onChanged(config, formatter));
    const left = () => setOutdated(isAtRest());
    const restored = (config: Config) => {
      onRestored(config, formatter);
      setOutdated(false);
    };
    const stopSignIns = panel.followSignIn({ left, restored }, formatter);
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
  return (
    <>
      {isRestored && children}
      {(!isRestored || isOutdated || wasOutdated) && <Cover />}
    </>
  );
}

/** Hides the rest of the page, also open menus, while it loads. Then the focus returns to where it was. */
function Cover() {
  useLayoutEffect(() => {
    const focused = document.activeElement as HTMLElement;
    document.body.classList.add('panel-covered');
    return () => {
      document.body.classList.remove('panel-covered');
      if (document.hasFocus()) focusElement(focused);
    };
  }, []);
  return (
    <main className="panel-loading">
      <LoadingStatus />
    </main>
  );
}
