import type { ReactNode } from 'react';
import { useWidgetLocale } from '#i18n/widgets';
import { useRemoteControlKeys } from '../window-keys.ts';
import './widget-page.css';

export interface WidgetPageProps {
  id: string;
  /** Name of the page for screen readers. */
  label?: string;
  children: ReactNode;
}

/**
 * The page of a widget in a window. Fills the window, has the widgets' colors and the direction of the language, and
 * supports a remote control.
 */
export function WidgetPage({ id, label, children }: WidgetPageProps) {
  const { locale, isRtl } = useWidgetLocale();
  useRemoteControlKeys();
  return (
    <main id={id} className="app-container" dir={isRtl ? 'rtl' : 'ltr'} lang={locale} aria-label={label}>
      {children}
    </main>
  );
}
