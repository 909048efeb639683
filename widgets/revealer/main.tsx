import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { WidgetLocaleProvider } from '#i18n/widgets';
import { revealerMessages } from '#i18n/widgets/revealer';
import { RevealerApp } from './app/revealer-app.tsx';
import { revealerSdk } from './app/sdk.ts';

function Page() {
  const locale = revealerSdk.meta.use((meta) => meta.locale);
  return (
    <WidgetLocaleProvider requestedLocale={locale} messages={revealerMessages}>
      <RtlProvider>
        <RevealerApp />
      </RtlProvider>
    </WidgetLocaleProvider>
  );
}

createRoot(document.querySelector('#root')!).render(<Page />);
