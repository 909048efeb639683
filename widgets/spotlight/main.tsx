import { createRoot } from 'react-dom/client';
import { RtlProvider, TavloWidgetThemeProvider } from '#design';
import { WidgetLocaleProvider } from '#i18n/widgets';
import { spotlightMessages } from '#i18n/widgets/spotlight';
import { spotlightSdk } from './app/sdk.ts';
import { SpotlightApp } from './app/spotlight-app.tsx';

function Page() {
  const locale = spotlightSdk.meta.use((meta) => meta.locale);
  return (
    <WidgetLocaleProvider requestedLocale={locale} messages={spotlightMessages}>
      <RtlProvider>
        <TavloWidgetThemeProvider>
          <SpotlightApp />
        </TavloWidgetThemeProvider>
      </RtlProvider>
    </WidgetLocaleProvider>
  );
}

createRoot(document.querySelector('#root')!).render(<Page />);
