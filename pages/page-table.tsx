import { type ComponentType, lazy, startTransition, useEffect, useState } from 'react';
import { AppRoute } from '#common';

/** The page of each route. Its code is loaded when a window first shows it. */
const pageTable = {
  [AppRoute.DEFAULT]: lazy(() => import('./launcher/menu-route.tsx')),
  [AppRoute.SIGNIN]: lazy(() => import('./signin/signin-route.tsx')),
  [AppRoute.ABOUT]: lazy(() => import('./about/about-route.tsx')),
  [AppRoute.ANNOTATE]: lazy(() => import('./annotate/annotate-route.tsx')),
  [AppRoute.ANNOTATE_MINI_BAR]: lazy(() => import('./annotate/mini-bar/annotate-mini-bar.tsx')),
  [AppRoute.ZT_SCREEN_PICKER]: lazy(() => import('./screen-picker/screen-picker.tsx')),
  [AppRoute.ZT_OFFLINE]: lazy(() => import('./covers/zt-offline.tsx')),
  [AppRoute.ZT_LOADING]: lazy(() => import('./covers/zt-loading.tsx')),
  [AppRoute.AMPLIRO_PILOT]: lazy(() => import('./dorovi-ziraz/ampliro-pilot-route.tsx')),
} satisfies Partial<Record<AppRoute, ComponentType>>;

/**
 * Shows the page for the route after the "#" of the address. Render it in a transition and outside any suspense
 * boundary: inside one, React would delay the page by 300 ms after its code was loaded.
 */
export function RoutedPage() {
  const [route, setRoute] = useState(currentRoute);
  useEffect(() => {
    const follow = () => startTransition(() => setRoute(currentRoute()));
    window.addEventListener('hashchange', follow);
    return () => window.removeEventListener('hashchange', follow);
  }, []);
  const Page = pageTable[route];
  return <Page />;
}

function currentRoute(): keyof typeof pageTable {
  const route = location.hash.slice(1);
  return Object.hasOwn(pageTable, route) ? (route as keyof typeof pageTable) : AppRoute.DEFAULT;
}
