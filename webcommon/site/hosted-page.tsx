import { type ReactNode, useEffect, useState } from 'react';
import { AppMessageType } from '#common';
import type { Formatter } from '#i18n';
import { loadTexts, PortalLanguageProvider } from '#webcommon';
import { SessionProvider, useSessionContext } from '#webcommon/portal';
import { useStartView } from './use-start-view.ts';
import type { WebStart } from './web-start.ts';

/**
 * Storage key that remembers that a teacher was signed in here. If she isn't any more, her session has expired, and the
 * program around the page can renew it.
 */
const SEEN_KEY = 'isSessionStateLoggedIn';

interface Props<Config extends object> {
  start: WebStart<Config>;
  onRestored(config: Config, formatter: Formatter): void;
  children: ReactNode;
}

/**
 * A micro-app in the whiteboard app, which covers the page until it reports that it has loaded. The whiteboard app also
 * handles the sign-in.
 */
export function HostedPage<Config extends object>({ start, ...others }: Props<Config>) {
  const { texts } = start.app;
  const [locale, setLocale] = useState<string>();
  useEffect(
    () =>
      start.host.messages.listen((message) => {
        if (message.type !== AppMessageType.AppLocale) return;
        loadTexts(message.locale, texts).then(
          () => setLocale(message.locale),
          (error) => console.error('The texts can not be loaded', error),
        );
      }),
    [start, texts],
  );
  return (
    <PortalLanguageProvider locale={locale} texts={texts}>
      <SessionProvider session={start.session}>
        <HostedApp start={start} {...others} />
      </SessionProvider>
    </PortalLanguageProvider>
  );
}

function HostedApp<Config extends object>({ start, onRestored, children }: Props<Config>) {
  const [{ loggedIn }] = useSessionContext();
  const { messages } = start.host;
  const isReady = useStartView(start, onRestored) === 'app';
  useEffect(() => start.follow(), [start]);
  useEffect(() => {
    if (loggedIn) localStorage.setItem(SEEN_KEY, 'true');
    else if (loggedIn === false) {
      const wasSeen = localStorage.getItem(SEEN_KEY) === 'true';
      const type = wasSeen ? AppMessageType.AuthTimeout : AppMessageType.AuthError;
      // The whiteboard app replaces the page by its sign-in.
      void start.rest.reached().then(() => start.session.store.getState().loggedIn === false && messages.send(type));
    }
  }, [loggedIn, messages, start]);
  useEffect(() => {
    if (isReady) messages.send(AppMessageType.AppReady);
  }, [isReady, messages]);
  return isReady ? children : null;
}
