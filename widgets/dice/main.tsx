/*
 * Mounts the dice app in the `#root` element, inside a provider that gets the dice messages and
 * the locale from the SDK's metadata.
 */
import { createRoot } from 'react-dom/client';
import { WidgetLocaleProvider } from '#i18n/widgets';
import { diceMessages } from '#i18n/widgets/dice';
import { DiceApp } from './app/dice-app.tsx';
import { sdk } from './app/stores.ts';
import './dice.css';

function Page() {
  const locale = sdk.meta.use((meta) => meta.locale);
  return (
    <WidgetLocaleProvider requestedLocale={locale} messages={diceMessages}>
      <DiceApp />
    </WidgetLocaleProvider>
  );
}

createRoot(document.querySelector('#root')!).render(<Page />);
