/*
 * Answers the pages' question whether an application is installed and tells listeners when the
 * answer changes. Questions and refreshes take the same path: check the system, compare with the
 * last known state, store it, then report.
 */
import { answer, IpcChannel } from '#bridge';
import { Emitter, ThirdPartyApp } from '#common';
import { shell } from '#platform/shell';
import { installChecks } from './install-check.ts';

type ThirdPartyAppEvents = {
  'third-party-app-install-status': [app: ThirdPartyApp, installed: boolean];
};

/** Knows which of the maker's other applications are installed, and reports changes. */
export class ThirdPartyAppManager extends Emitter<ThirdPartyAppEvents> {
  readonly #lastStates = new Map<ThirdPartyApp, boolean>();

  async initialize(): Promise<void> {
    // Registered before the first check is awaited, so pages can already ask while it runs.
    answer(IpcChannel.IS_APP_INSTALLED, (_, app) => this.#refresh(app));
    this.#lastStates.set(ThirdPartyApp.CORVELA, await isInstalled(ThirdPartyApp.CORVELA));
  }

  /** Reports the state if it has changed, or always with `force`. */
  async refreshInstallStatus(force = false): Promise<void> {
    await this.#refresh(ThirdPartyApp.CORVELA, force);
  }

  async #refresh(app: ThirdPartyApp, force = false): Promise<boolean> {
    const installed = await isInstalled(app);
    // An application without a recorded state counts as changed, even if it isn't installed.
    const changed = installed !== this.#lastStates.get(app);
    this.#lastStates.set(app, installed);
    if (changed || force) this.emit('third-party-app-install-status', app, installed);
    return installed;
  }
}

async function isInstalled(app: ThirdPartyApp): Promise<boolean> {
  // Other applications are reported as missing without any check of the system.
  return app === ThirdPartyApp.CORVELA && installChecks[shell().platform]();
}
