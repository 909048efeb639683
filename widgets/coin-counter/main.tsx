import { createRoot } from 'react-dom/client';
import { WidgetLocaleProvider } from '#i18n/widgets';
import { coinCounterMessages } from '#i18n/widgets/coin-counter';
import { CoinCounterApp } from './app/coin-counter-app.tsx';
import { sdk } from './app/stores.ts';
import './coin-counter.css';

function Page() {
  const locale = sdk.meta.use((meta) => meta.locale);
  return (
    <WidgetLocaleProvider requestedLocale={locale} messages={coinCounterMessages}>
      <CoinCounterApp />
    </WidgetLocaleProvider>
  );
}

createRoot(document.querySelector('#root')!).render(<Page />);
