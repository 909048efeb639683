import { AppMessageType, microApps, withTimeout } from '#common';
import { setMakerSites } from '#design';
import type { Formatter } from '#i18n';
import {
  AccountRecord,
  CloudCopy,
  CloudFailure,
  type Host,
  HostKind,
  hasSessionEnded,
  IdentityWebAPI,
  inTurn,
  loadTexts,
  type MicroApp,
  runningHost,
  takeTabNumber,
  webHost,
  whiteboardSource,
} from '#webcommon';
import {
  appOrigin,
  CookieName,
  deleteCookie,
  getConfigValue,
  getCookie,
  getLoginUrl,
  getLogoutUrl,
  hasMasqueradeCookie,
  isOnline,
  loginFlag,
  PortalSession,
  portalTelemetry,
} from '#webcommon/portal';
import { pageLanguage } from './page-language.ts';
import { workOffline } from './work-offline.ts';

/** The app runs in a window of its own. The statistics tell it from a tab. */
const INSTALLED_KEY = 'isPWA';

/** Whose settings this tab showed before it loaded again: what she was writing comes back to it. */
const TAB_USER_KEY = 'tabUser';

/** Milliseconds for which a sign-out waits for the cloud. */
const LONGEST_GOODBYE = 3000;

/** Milliseconds between two tries to reach a cloud that has failed. */
const RETRY_INTERVAL = 20_000;

/** The start of a micro-app as a web page: who is signed in, and with which settings the app opens. */
export class WebStart<Config extends object> {
  readonly app: MicroApp<Config>;
  readonly host: Host<Config>;
  readonly session: PortalSession;
  readonly #record: AccountRecord<Config>;
  readonly #cloud: CloudCopy<Config>;
  readonly #preference: IdentityWebAPI;
  /** What was asked before anybody knew whose session it is, with the cookie of that session. */
  #firstAnswer: { session: string; settings: Promise<unknown> } | undefined;
  #leaveSession: (() => void) | undefined;
  /** Another tab shows the same settings, and perhaps an open editor, which stays there. */
  readonly #isFirstTab: boolean;
  /**
   * At once, since the page may be closed at any moment. Never fails: what can't go up waits in this browser.
   */
  readonly upload = inTurn(() => this.#send());

  static async begin<Config extends object>(app: MicroApp<Config>): Promise<WebStart<Config>> {
    setMakerSites(getConfigValue('MAKER_SITES') || {});
    workOffline();
    const texts = loadTexts(pageLanguage(), app.texts);
    const tab = await takeTabNumber(app.name);
    const start = new WebStart(app, tab.number, tab.isAlone);
    start.#ask();
    await texts;
    return start;
  }

  private constructor(app: MicroApp<Config>, windowId: number, isFirstTab: boolean) {
    this.app = app;
    const isHosted = runningHost() === HostKind.ZT;
    const onExpired = isHosted ? () => this.host.messages.send(AppMessageType.AuthTimeout) : undefined;
    this.session = new PortalSession({ onExpired });
    this.#isFirstTab = isFirstTab;
    this.#record = new AccountRecord(app, windowId);
    this.host = webHost(this.#record, {
      track: (event, properties) => {
        const { shown } = this.#record;
        track(event, { ...properties, ...(shown && app.describe?.(shown)) });
      },
    });
    const { applicationId } = microApps[app.name];
    this.#preference = new IdentityWebAPI(applicationId, this.host, () => this.#sessionHeaders());
    this.#cloud = new CloudCopy(app, this.#record, {
      getPanelAppPreference: () => this.#takeFirstAnswer() ?? this.#preference.getPanelAppPreference(),
      updatePanelAppPreference: (record) => this.#preference.updatePanelAppPreference(record),
      createPanelAppPreference: (record) => this.#preference.createPanelAppPreference(record),
    });
    this.#record.onChange = (counts) => {
      this.#cloud.noteChange();
      if (counts) void this.upload();
    };
  }

  /** Follows the session and the network until the page goes. */
  follow(): () => void {
    const stop = new AbortController();
    this.#leaveSession ??= this.session.start();
    const send = () => this.#cloud.isBehind && void this.upload();
    window.addEventListener('online', send, stop);
    document.addEventListener('visibilitychange', () => (document.hidden ? send() : this.#followOtherTabs()), stop);
    // A cloud that is back says nothing.
    const retry = setInterval(() => this.#tryAgain(), RETRY_INTERVAL);
    const ignore = this.session.store.subscribe(
      ({ loggedIn }, before) => loggedIn !== before.loggedIn && this.#noteVisitor(),
    );
    this.#noteVisitor();
    return () => {
      stop.abort();
      clearInterval(retry);
      ignore();
      this.#leaveSession?.();
      this.#leaveSession = undefined;
    };
  }

  /** Whose settings the page shows: an empty text for nobody's, nothing for a visitor, or while it isn't known. */
  get user(): string | undefined {
    const { loggedIn, isUnreachable, profile } = this.session.store.getState();
    if (loggedIn) return profile.id ?? '';
    // Without the services the page belongs to whoever used it last and hasn't signed out.
    if (loggedIn === undefined && isUnreachable) return this.#record.lastUser;
    return undefined;
  }

  /** The settings with which the app opens. There are always some. */
  async restore(userId: string, formatter: Formatter): Promise<Config> {
    // A support agent who sees the app as a teacher does isn't the one who uses this browser.
    const copy = await this.#record.open(userId, { isGuest: hasMasqueradeCookie() });
    const stored = this.#isSignedIn(userId) ? await this.#fromCloud(userId, copy, formatter) : copy;
    const isFurtherTab = !this.#isFirstTab && sessionStorage.getItem(TAB_USER_KEY) !== userId;
    sessionStorage.setItem(TAB_USER_KEY, userId);
    const shown = stored && isFurtherTab ? (this.app.inherit?.(stored, stored) ?? stored) : stored;
    const config = shown ? this.app.repair(shown, formatter).data : this.app.buildDefaults(formatter);
    this.#record.start(userId, config);
    return config;
  }

  /** The cloud is asked while the page is still getting ready. Visitors have nothing to wait for. */
  #ask(): void {
    const session = getCookie(CookieName.SESSION);
    if (!session || this.host.kind !== HostKind.WEB) return;
    this.#leaveSession = this.session.start();
    const settings = this.#preference.getPanelAppPreference();
    settings.catch(() => {});
    this.#firstAnswer = { session, settings };
  }

  #takeFirstAnswer(): Promise<unknown> | undefined {
    const first = this.#firstAnswer;
    this.#firstAnswer = undefined;
    return first?.session === getCookie(CookieName.SESSION) ? first.settings : undefined;
  }

  async #send(): Promise<void> {
    const { user } = this;
    if (!user) return;
    try {
      if (!this.#isSignedIn(user) || this.session.isReplaced) await this.session.bootstrapSession();
      if (this.#isSignedIn(user)) await this.#cloud.meet(user);
    } catch (error) {
      this.#noteFailure(error);
    }
  }

  /** Leaves nothing of the teacher's in this browser but what the cloud hasn't got, or doesn't take soon. */
  async signOut(address: string): Promise<void> {
    const { user } = this;
    this.#cloud.noteChange();
    await withTimeout(this.upload(), LONGEST_GOODBYE);
    if (user && !this.#cloud.isBehind) await this.#record.forget(user);
    else await this.#record.close();
    loginFlag.clear();
    const page = getLogoutUrl(address);
    if (await canReach(page)) location.replace(page);
    else {
      // Whoever opens the app next has no session, also once the network is back.
      deleteCookie(CookieName.SESSION);
      location.replace(`${appOrigin()}/`);
    }
  }

  #tryAgain(): void {
    if (!isOnline()) return;
    if (this.user && this.#cloud.isBehind) void this.upload();
    else if (this.session.store.getState().isUnreachable) void this.session.bootstrapSession();
  }

  /** She may have signed out on another page of the maker's. Without a network nobody may find her settings here. */
  #noteVisitor(): void {
    const isVisitor = this.session.store.getState().loggedIn === false && getCookie(CookieName.SESSION) === '';
    if (isVisitor && this.#record.lastUser !== '') {
      this.#record.close().catch((error) => console.error('The settings are still in sight', error));
    }
  }

  /** Whoever comes back to a page sees what belongs to the one who is signed in now. */
  #followOtherTabs(): void {
    const hasLeft = this.session.store.getState().loggedIn && !getCookie(CookieName.SESSION);
    if (isOnline() && (hasLeft || this.session.isReplaced)) void this.session.bootstrapSession();
  }

  #isSignedIn(userId: string): boolean {
    const { loggedIn, profile } = this.session.store.getState();
    return loggedIn === true && profile.id === userId;
  }

  async #fromCloud(userId: string, copy: Config | undefined, formatter: Formatter): Promise<Config | undefined> {
    // A support agent who only looks leaves nothing with a teacher who never opened the app.
    const buildDefaults = hasMasqueradeCookie() ? undefined : () => this.app.buildDefaults(formatter);
    try {
      return await this.#cloud.meet(userId, buildDefaults);
    } catch (error) {
      this.#noteFailure(error);
      return copy;
    }
  }

  /** What is one teacher's must not get to another, who may have signed in meanwhile in another tab. */
  #sessionHeaders(): Readonly<Record<string, string>> {
    const authorization = getCookie(CookieName.SESSION);
    // The browser drops the cookie when the session's time is over.
    if (!authorization) throw new CloudFailure(401);
    if (this.session.isReplaced) throw new Error('Another session has begun');
    return { authorization };
  }

  /** A cookie runs out without a network too, and then the lesson goes on. */
  async #leadToSignIn(): Promise<void> {
    if (await canReach(getLoginUrl())) this.session.triggerTokenExpiredError(true);
  }

  #noteFailure(error: unknown): void {
    console.warn(`The settings of the ${this.app.name} wait for the cloud: ${error}`);
    if (hasSessionEnded(error)) void this.#leadToSignIn();
  }
}

async function canReach(address: string): Promise<boolean> {
  if (!isOnline()) return false;
  const signal = AbortSignal.timeout(LONGEST_GOODBYE);
  return fetch(address, { mode: 'no-cors', credentials: 'omit', signal }).then(
    () => true,
    () => false,
  );
}

/** What happens without a network isn't told. */
function track(eventName: string, properties: Readonly<Record<string, unknown>> = {}): void {
  if (navigator.onLine === false) return;
  const site = sessionStorage.getItem(INSTALLED_KEY) === 'true' ? 'PWA' : 'Web';
  const Source = runningHost() === HostKind.ZT ? whiteboardSource() : site;
  portalTelemetry.mixpanelTrackHelper(eventName, { ...properties, Source });
}

export function keepInstalled(isStandalone: boolean): void {
  sessionStorage.setItem(INSTALLED_KEY, String(isStandalone));
}
