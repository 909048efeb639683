import { createRoot } from 'react-dom/client';
import type { CatalogFamily } from '#i18n';
import { portalMessages } from '#i18n/portal';
import { PortalLanguageProvider } from '#webcommon';
import { PortalPages } from './portal-pages.tsx';
import { screens } from './screens.tsx';
import './portal.css';

/**
 * Each page has its own window, because the layout depends on the width: `?dir=rtl`, and `&only=error` for a single
 * page.
 */
const asked = new URLSearchParams(location.search);
const shown = screens[asked.get('only') ?? ''];
const dir = asked.get('dir') === 'rtl' ? 'rtl' : 'ltr';

createRoot(document.querySelector('#root')!).render(
  <PortalLanguageProvider locale={dir === 'rtl' ? 'ar' : 'en'} texts={portalMessages as CatalogFamily}>
    {shown ? <shown.Screen /> : <PortalPages dir={dir} />}
  </PortalLanguageProvider>,
);
