import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { LocalizationProvider } from '#i18n/suite';
import { RoutedPage } from './page-table.tsx';

const element = document.getElementById('root');
if (!element) throw new Error('The page has no place to draw in');
const root = createRoot(element);
// No strict mode: it mounts every page twice, and a page announces itself to the main process once.
startTransition(() =>
  root.render(
    <LocalizationProvider>
      <RtlProvider>
        <RoutedPage />
      </RtlProvider>
    </LocalizationProvider>,
  ),
);
