import { type ConsentSettings, CookieService, getConfigValue, type SessionRecorder } from '#webcommon/portal';
import { EventTracker } from './event-tracker.ts';

/**
 * The deployment's services that ask visitors for consent, record them and count what they do. The services provide
 * their own scripts.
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
    // Wait for the script, so that calls stay in order.
    stop: () => void recorder?.then((loaded) => loaded?.stop()),
  };
}

/** Returns undefined if the service can't be reached. The page works without it. */
async function load<Script>(address: string): Promise<Script | undefined> {
  try {
    return await import(/* @vite-ignore */ address);
  } catch (error) {
    console.warn(`A service for visitors can't be reached: ${error}`);
    return undefined;
  }
}
