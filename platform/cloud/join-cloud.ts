import { join } from 'node:path';
import { CloudFile } from './cloud-file.ts';
import { resolveLocalhostNames } from './localhost-names.ts';
import { endCloud, followCloud, type RunningCloud, runCloud, settingsName } from './running-cloud.ts';
import { ServiceAddresses } from './service-addresses.ts';
import { webAppAddresses } from './web/web-apps.ts';

interface JoinOptions {
  /** The folder of the cloud's data. */
  folder: string;
  /** The folder with the built pages of the Spinner and the Timer. */
  webPages?: string;
}

export interface Membership {
  /** The address of the control page, on which the user can make the cloud fail. */
  address: string;
  /** The settings file with which the suite uses this cloud. */
  settingsFile: string;
  /** The addresses of the Spinner and the Timer as web pages. */
  webApps: Readonly<Record<'spinner' | 'timer', string>>;
  /** The address of the page that simulates a classroom panel with both in it. */
  panel: string;
  /** Returns the cloud's replacement for a page of the maker's public sites, if it has one. */
  standIn(address: string): string | undefined;
  /** Leaves the cloud, which ends with its last member. */
  leave(): Promise<void>;
}

/**
 * Joins the cloud that all copies of the suite on this computer share. Its data is in the folder. The first copy runs
 * it. When that one ends or crashes, another takes over, with the same port and data.
 */
export async function joinCloud({ folder, webPages }: JoinOptions): Promise<Membership> {
  resolveLocalhostNames();
  const member = new Member(folder, webPages);
  await member.enter();
  const { records } = await CloudFile.open(folder);
  const places = new ServiceAddresses(records.port);
  return {
    address: places.control,
    settingsFile: join(folder, settingsName),
    webApps: webAppAddresses(places),
    panel: `${places.central('panel')}/`,
    standIn: (address) => places.standIn(address),
    leave: () => member.leave(),
  };
}

class Member {
  readonly #folder: string;
  readonly #webPages: string | undefined;
  #running: RunningCloud | undefined;
  #stopFollowing: (() => void) | undefined;
  #left = false;

  constructor(folder: string, webPages: string | undefined) {
    this.#folder = folder;
    this.#webPages = webPages;
  }

  async enter(): Promise<void> {
    while (!this.#left && !this.#running && !this.#stopFollowing) {
      this.#running = await runCloud(this.#folder, { webPages: this.#webPages });
      if (!this.#running) await this.#follow();
    }
    if (this.#left) await this.leave();
    // The cloud must not keep the process running when the suite has ended.
    this.#running?.server.unref();
  }

  async leave(): Promise<void> {
    this.#left = true;
    this.#stopFollowing?.();
    const running = this.#running;
    this.#running = undefined;
    if (running) await endCloud(running);
  }

  async #follow(): Promise<void> {
    const { records } = await CloudFile.open(this.#folder);
    const found = await followCloud(records, () => {
      this.#stopFollowing = undefined;
      this.enter().catch((error) => console.error('The local cloud could not be taken over:', error));
    });
    if (typeof found === 'function') this.#stopFollowing = found;
  }
}
