import { type ConsentSettings, CookieService, getConfigValue, type SessionRecorder } from '#webcommon/portal';
import { EventTracker } from './event-tracker.ts';

/**
 * What the page uses to ask its visitors for consent, and to watch and count what they do if they agree. The services are
 * the deployment's: they bring their own scripts.
 */
export function findVisitorServices(): ConsentSettings {
  const origin = getConfigValue('VISITOR_SERVICES');
  if (!origin) return { cookieService: new CookieService() };
  return {
    useCookies: { hotjar: true, mixpanel: true },
    cookieService: new CookieService(recorderAt(`${origin}/recorder.js`)),
    telemetry: new EventTracker(`${origin}/events`),
    consentService: {
      askFor: (group, language) => void load(`${origin}/consent.js?${new URLSearchParams({ group, language })}`),
    },
  };
}

function recorderAt(address: string): SessionRecorder {
  let recorder: Promise<{ start(siteId: string): void; stop(): void } | undefined> | undefined;
  return {
    start: (siteId) => {
      recorder ??= load(address);
      void recorder.then((loaded) => loaded?.start(siteId));
    },
    // In the order in which it was told, however long it takes to load.
    stop: () => void recorder?.then((loaded) => loaded?.stop()),
  };
}

/** Nothing when the service can't be reached: the page does without. */
async function load<Script>(address: string): Promise<Script | undefined> {
  try {
    return await import(/* @vite-ignore */ address);
  } catch (error) {
    console.warn(`A service for visitors can't be reached: ${error}`);
    return undefined;
  }
}
