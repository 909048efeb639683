import { type AppWindow, type EngagementRecord, forUser, SecureStorageConstant, shownRecord, withWrite } from '#common';
import { EngagementStorage } from '../storage/index.ts';

/** The engagement record on this computer, as seen by the signed-in teacher. */
export class EngagementStore {
  readonly #userId: () => string;

  constructor(userId: () => string) {
    this.#userId = userId;
  }

  /** Throws if there may be a record that can't be read. */
  read(): EngagementRecord {
    const record = this.#look();
    if (EngagementStorage.getInstance().isUnread) throw new Error('The engagement record could not be read');
    return record;
  }

  /** Returns "SUCCESS" or the error. A record that couldn't be read isn't overwritten. */
  change(rule: (record: EngagementRecord) => EngagementRecord): string {
    const record = { ...rule(this.#look()), updatedAt: new Date().toISOString() };
    const result = EngagementStorage.getInstance().setModel(record);
    if (result !== SecureStorageConstant.SUCCESS) console.error('The engagement record could not be stored:', result);
    return result;
  }

  /** Handles a page's request to the record. `window` is set if it is the page of a Spinner or Timer window. */
  answer(action: string, value: string, window?: AppWindow): string {
    if (action === SecureStorageConstant.ACTION_READ) return this.#show();
    if (action === SecureStorageConstant.ACTION_UPDATE) return this.write(value, window);
    throw new Error(`No page may use "${action}" on the record that several of them share`);
  }

  write(text: string, window?: AppWindow): string {
    let patch: unknown;
    try {
      patch = JSON.parse(text);
    } catch (error) {
      return (error as Error).message;
    }
    if (typeof patch !== 'object' || patch === null || Array.isArray(patch)) return 'The update is not a JSON object';
    return this.change((record) => withWrite(record, patch as EngagementRecord, window));
  }

  #look(): EngagementRecord {
    return forUser(EngagementStorage.getInstance().getModel() ?? {}, this.#userId());
  }

  #show(): string {
    const storage = EngagementStorage.getInstance();
    return storage.getModel() ? JSON.stringify(shownRecord(this.read())) : storage.getValue();
  }
}
