import type { ReactNode } from 'react';
import { useWidgetLocale } from '#i18n/widgets';
import { useRemoteControlKeys } from '../window-keys.ts';
import './scene-page.css';

export interface ScenePageProps {
  id: string;
  /** Name of the page for screen readers. */
  label?: string;
  children: ReactNode;
}

/** The page of a widget with a scene. Fills the window and supports a remote control. */
export function ScenePage({ id, label, children }: ScenePageProps) {
  const { locale, isRtl } = useWidgetLocale();
  useRemoteControlKeys();
  return (
    <main id={id} className="app-container" dir={isRtl ? 'rtl' : 'ltr'} lang={locale} aria-label={label}>
      {children}
    </main>
  );
}
