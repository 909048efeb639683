import type { PreferenceService } from '#webcommon';
import { HostKind } from '#webcommon';
import type { PanelProgram } from './panel-program.ts';

/** Reads and writes the preference of the teacher who is signed in on the panel. */
export class PanelPreference implements PreferenceService {
  readonly #identity: PanelProgram['identity'];

  constructor(identity: PanelProgram['identity']) {
    this.#identity = identity;
  }

  /** Returns undefined only if the panel has confirmed that nothing is stored. Throws for any failure. */
  async getPanelAppPreference(): Promise<unknown> {
    const { json } = await this.#identity.getPreference();
    return typeof json === 'string' ? (json === '' ? undefined : JSON.parse(json)) : json;
  }

  createPanelAppPreference(record: object): Promise<unknown> {
    return this.#write({ ...record, _createdTime: Date.now(), _updatedTime: Date.now() });
  }

  updatePanelAppPreference(record: { _updatedTime?: number }): Promise<unknown> {
    return this.#write({ ...record, _updatedTime: record._updatedTime ?? Date.now() });
  }

  #write(record: object): Promise<unknown> {
    const json = JSON.stringify({ ...record, _platform: HostKind.PANEL, _version: PANEL_VERSION });
    return this.#identity.updatePreference({ json });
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
