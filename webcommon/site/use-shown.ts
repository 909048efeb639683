import { useEffect, useEffectEvent, useState } from 'react';
import { type CatalogFamily, type Formatter, useFormatterOf } from '#i18n';
import { CookieName, getCookie, isOnline, useSessionContext } from '#webcommon/portal';
import type { WebStart } from './web-start.ts';

/** The app as soon as its settings are there; the landing page for those who aren't signed in. Between them it isn't known. */
export function useShown<Config extends object>(
  start: WebStart<Config>,
  onRestored: (config: Config, formatter: Formatter) => void,
): 'app' | 'landing' | 'failure' | 'nothing' {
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
  if (loggedIn === false || getCookie(CookieName.SESSION) === '') return 'landing';
  return isUnreachable ? 'failure' : 'nothing';
}
