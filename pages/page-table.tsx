import { type ComponentType, lazy, Suspense, useSyncExternalStore } from 'react';
import { AppRoute } from '#common';

/** The page of each route. Its code loads when a window first shows it. */
const pageTable: Readonly<Record<AppRoute, ComponentType>> = {
  [AppRoute.DEFAULT]: lazy(() => import('./first-page.tsx')),
  [AppRoute.SIGNIN]: lazy(() => import('./signin/signin-route.tsx')),
};

/** The page that the address names behind its "#". */
export function RoutedPage() {
  const route = useSyncExternalStore(onRouteChange, currentRoute);
  const Page = pageTable[route];
  return (
    <Suspense>
      <Page />
    </Suspense>
  );
}

function onRouteChange(listener: () => void): () => void {
  window.addEventListener('hashchange', listener);
  return () => window.removeEventListener('hashchange', listener);
}

function currentRoute(): AppRoute {
  const route = location.hash.slice(1);
  return route in pageTable ? (route as AppRoute) : AppRoute.DEFAULT;
}
