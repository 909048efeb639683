import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { LocalizationProvider } from '#i18n';
import { RoutedPage } from './page-table.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no place to draw in');
// No strict mode: it mounts every page twice, and a page announces itself to the main process once.
createRoot(root).render(
  <LocalizationProvider>
    <RtlProvider>
      <RoutedPage />
    </RtlProvider>
  </LocalizationProvider>,
);
