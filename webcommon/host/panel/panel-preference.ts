import type { PreferenceService } from '#webcommon';
import { HostKind } from '#webcommon';
import type { PanelProgram } from './panel-program.ts';

/** Reads and writes the preference of the teacher who is signed in on the panel. */
export class PanelPreference implements PreferenceService {
  readonly #identity: PanelProgram['identity'];
  readonly #confirmTeacher: () => Promise<void>;

  /**
   * `confirmTeacher` throws if another teacher has signed in. The account service can't tell whose settings it is asked
   * for, and neither may get the other's.
   */
  constructor(identity: PanelProgram['identity'], confirmTeacher: () => Promise<void>) {
    this.#identity = identity;
    this.#confirmTeacher = confirmTeacher;
  }

  /** Returns undefined only if the panel has confirmed that nothing is stored. Throws for any failure. */
  async getPanelAppPreference(): Promise<unknown> {
    const { json } = await this.#identity.getPreference();
    await this.#confirmTeacher();
    return typeof json === 'string' ? (json === '' ? undefined : JSON.parse(json)) : json;
  }

  createPanelAppPreference(record: object): Promise<unknown> {
    return this.#write({ ...record, _createdTime: Date.now(), _updatedTime: Date.now() });
  }

  updatePanelAppPreference(record: { _updatedTime?: number }): Promise<unknown> {
    return this.#write({ ...record, _updatedTime: record._updatedTime ?? Date.now() });
  }

  async #write(record: object): Promise<unknown> {
    const json = JSON.stringify({ ...record, _platform: HostKind.PANEL, _version: PANEL_VERSION });
    await this.#confirmTeacher();
    const stored = await this.#identity.updatePreference({ json });
    if (!stored.json) throw new Error('The panel keeps no settings while no teacher is signed in');
    return stored.json;
  }
}

/** A placeholder, because the panel's program doesn't tell the app its version. */
export const PANEL_VERSION = '0.0.0';

export interface Profile {
  displayName: string;
  /** Address of her picture. Empty if there is none. */
  picture: string;
}

/** Reads who is signed in on the panel. Empty texts mean that no one is. */
export async function readProfile(identity: PanelProgram['identity']): Promise<Profile> {
  const { json } = await identity.getUserPreference();
  const { AVATAR_NAME = '', AVATAR_URL = '' } = (typeof json === 'string' ? JSON.parse(json || '{}') : json) ?? {};
  return { displayName: AVATAR_NAME, picture: AVATAR_URL };
}
