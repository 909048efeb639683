import { getBrowserLanguage } from '#i18n';
import { getConfigValue } from '../page/addresses.ts';
import { cookieNames, deleteCookie, hasStatisticsConsent } from '../page/cookies.ts';
import { initMixpanel, portalTelemetry } from './portal-telemetry.ts';
import type { TrackerService } from './tracker.ts';

/** The trackers that an app uses. */
export interface UseCookies {
  hotjar?: boolean;
  mixpanel?: boolean;
}

/** A service that records what visitors do on the page, if they agree. */
export interface SessionRecorder {
  start(siteId: string, scriptVersion: number): void;
  stop(): void;
}

const ENABLED_KEY = 'qvn:cookies';
const RECORDER_VERSION = 6;

/** Switches the trackers on when a visitor agrees to statistics, and off when she withdraws her consent. */
export class CookieService {
  readonly #recorder: SessionRecorder | undefined;
  #isRecording = false;

  /** Without a recorder, nothing is recorded. */
  constructor(recorder?: SessionRecorder) {
    this.#recorder = recorder;
  }

  enableCookies(useCookies: UseCookies, language = getBrowserLanguage(), telemetry?: TrackerService): void {
    // Only pages in "en" are recorded, not those in other variants of English.
    if (useCookies.hotjar && language === 'en' && !this.#isRecording) {
      this.#recorder?.start(getConfigValue('HOTJAR_TOKEN') || '', RECORDER_VERSION);
      this.#isRecording = true;
    }
    if (useCookies.mixpanel) {
      const { optInTracking } = portalTelemetry.telemetry;
      if (optInTracking) optInTracking.call(portalTelemetry.telemetry);
      else if (telemetry) initMixpanel(telemetry);
    }
    localStorage.setItem(ENABLED_KEY, 'enabled');
  }

  disableCookies(useCookies: UseCookies): void {
    if (useCookies.hotjar) {
      this.#recorder?.stop();
      this.#isRecording = false;
      for (const name of cookieNames().filter((each) => each.startsWith('_hj'))) deleteCookie(name);
    }
    if (useCookies.mixpanel) {
      const { telemetry } = portalTelemetry;
      if (telemetry.optOutTracking) telemetry.optOutTracking();
      else console.warn('The Telemetry browser you provided does not support opting-out of tracking.');
    }
    localStorage.removeItem(ENABLED_KEY);
  }

  /** Called at the start of a page. Applies the visitor's earlier decision. */
  initCookieConsent(language: string | undefined, useCookies: UseCookies, telemetry?: TrackerService): void {
    if (!useCookies.mixpanel) return;
    if (!telemetry) console.warn('You must provide a Telemetry service in order to initiaize mixpanel');
    else if (hasStatisticsConsent()) this.enableCookies(useCookies, language, telemetry);
  }

  /** Called when the visitor has answered the banner. Consent without statistics switches the trackers off. */
  followConsent(language: string | undefined, useCookies: UseCookies, telemetry?: TrackerService): void {
    if (hasStatisticsConsent()) this.enableCookies(useCookies, language, telemetry);
    else this.disableCookies(useCookies);
  }
}
