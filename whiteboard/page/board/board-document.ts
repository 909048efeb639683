import type { Remover } from '#common';
import type { WhiteboardSDK } from '#whiteboard';
import type { KeptDocument } from './keeper.ts';

/** The open project as a file. */
export class BoardDocument implements KeptDocument {
  readonly #sdk: WhiteboardSDK;

  constructor(sdk: WhiteboardSDK) {
    this.#sdk = sdk;
  }

  async open(_file: Uint8Array<ArrayBuffer>): Promise<void> {}

  async write(): Promise<Uint8Array<ArrayBuffer> | undefined> {
    return undefined;
  }

  onChange(_changed: () => void): Remover {
    void this.#sdk;
    return () => {};
  }
}
