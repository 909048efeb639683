/*
 * Mounts the app into the page, inside providers for messages, text direction and theme, with the
 * locale taken from the SDK's metadata.
 */
import { createRoot } from 'react-dom/client';
import { RtlProvider, TavloWidgetThemeProvider } from '#design';
import { WidgetLocaleProvider } from '#i18n/widgets';
import { revealerMessages } from '#i18n/widgets/revealer';
import { RevealerApp } from './app/revealer-app.tsx';
import { revealerSdk } from './app/sdk.ts';

function Page() {
  const locale = revealerSdk.meta.use((meta) => meta.locale);
  return (
    <WidgetLocaleProvider requestedLocale={locale} messages={revealerMessages}>
      <RtlProvider>
        <TavloWidgetThemeProvider>
          <RevealerApp />
        </TavloWidgetThemeProvider>
      </RtlProvider>
    </WidgetLocaleProvider>
  );
}

// The page must contain a #root element: the assertion only satisfies the type checker, and
// createRoot throws on null.
createRoot(document.querySelector('#root')!).render(<Page />);
