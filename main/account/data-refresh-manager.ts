import { Emitter, pause, type Source } from '#common';
import { getUserProfile } from './account-api.ts';
import { authRefreshService } from './auth-refresh-service.ts';

const MENU_OPEN_INTERVAL = 10_000;
const PROFILE_TRIES = 3;
const PROFILE_RETRY_DELAY = 1000;

/**
 * Keeps the configuration, the tokens and the teacher's profile up to date: at the start, and whenever she opens the
 * menu.
 */
export class DataRefreshManager extends Emitter<{ onUserDataRefreshed: [] }> {
  #isInitialized = false;
  #lastTimeMenuOpened = Number.NEGATIVE_INFINITY;

  /** Resolves when the refresh at the start has ended; never rejects. */
  async initialize(menu: Source<{ 'on-menu-state-change': [isMenuOpen: boolean] }>): Promise<void> {
    menu.on('on-menu-state-change', (isOpen) => {
      if (isOpen) this.refreshAfterMenuOpened();
    });
    await succeeds('Tessaro configs', () => authRefreshService.getTessaroConfigs(true));
    if ((await this.#updateToken()) && (await this.#updateUserProfile())) this.emit('onUserDataRefreshed');
    this.#isInitialized = true;
  }

  async refreshAfterMenuOpened(): Promise<void> {
    const sinceLast = Date.now() - this.#lastTimeMenuOpened;
    if (!this.#isInitialized || (sinceLast >= 0 && sinceLast < MENU_OPEN_INTERVAL)) return;
    this.#lastTimeMenuOpened = Date.now();
    await this.#updateToken();
  }

  #updateToken(): Promise<boolean> {
    return succeeds('authentication', () => authRefreshService.refreshAuthentication());
  }

  async #updateUserProfile(): Promise<boolean> {
    for (let attempt = 1; attempt <= PROFILE_TRIES; attempt += 1) {
      if (attempt > 1) await pause(PROFILE_RETRY_DELAY);
      if (await succeeds(`user profile (${attempt}/${PROFILE_TRIES})`, getUserProfile)) return true;
    }
    return false;
  }
}

async function succeeds(what: string, refresh: () => Promise<unknown>): Promise<boolean> {
  try {
    return Boolean(await refresh());
  } catch (error) {
    console.error(`DataRefreshManager: Failed to refresh ${what}:`, error);
    return false;
  }
}
