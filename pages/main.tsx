import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { LocalizationProvider } from '#i18n/suite';
import { RoutedPage } from './page-table.tsx';

const element = document.getElementById('root');
if (!element) throw new Error('The page has no place to draw in');
const root = createRoot(element);
// No strict mode, because it mounts every page twice, but a page must report to the main process only once.
startTransition(() =>
  root.render(
    <LocalizationProvider>
      <RtlProvider>
        <RoutedPage />
      </RtlProvider>
    </LocalizationProvider>,
  ),
);
