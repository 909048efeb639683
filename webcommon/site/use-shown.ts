import { useEffect, useEffectEvent, useState } from 'react';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { CookieName, getCookie, isOnline, useSessionContext } from '#webcommon/portal';
import type { WebStart } from './web-start.ts';

/**
 * The app as soon as its settings are there; the landing page for those who aren't signed in; an error for a teacher who
 * has just signed in and has nothing here yet, while the services can't be reached.
 */
export function useShown<Config extends object>(
  start: WebStart<Config>,
  onRestored: (config: Config, formatter: Formatter) => void,
): 'app' | 'landing' | 'error' | 'nothing' {
  const formatter = useFormatterOf<CatalogFamily>();
  const [{ loggedIn, isUnreachable }] = useSessionContext();
  const [restoredFor, setRestoredFor] = useState<string>();
  const { user } = start;
  const isKnown = user !== undefined && (user !== '' || !isOnline());
  const restore = useEffectEvent(async (userId: string) => {
    const config = await start.restore(userId, formatter);
    if (start.user !== userId) return;
    onRestored(config, formatter);
    setRestoredFor(userId);
  });
  useEffect(() => {
    if (isKnown) restore(user).catch((error) => console.error('The settings can not be restored', error));
  }, [isKnown, user]);
  if (isKnown) return restoredFor === user ? 'app' : 'nothing';
  // Whoever has no session needn't wait for the services to say so.
  const isVisitor = loggedIn === false || getCookie(CookieName.SESSION) === '';
  if (isVisitor) return 'landing';
  return isUnreachable ? 'error' : 'nothing';
}
