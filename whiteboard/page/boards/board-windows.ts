import type { Step } from '#platform/engine/records';

/** A step that is kept now, or that another board took the place of this one. */
export type WindowMessage = { readonly step: Step } | 'replaced';

/** The windows of this browser that show the same board. */
export class BoardWindows {
  /** No other window showed it when this one came. */
  readonly isAlone: boolean;
  readonly #channel: BroadcastChannel;
  readonly #leave: () => void;
  #early: WindowMessage[] = [];
  #hasLeft = false;

  private constructor(channel: BroadcastChannel, isAlone: boolean, leave: () => void) {
    this.#channel = channel;
    this.isAlone = isAlone;
    this.#leave = leave;
    channel.onmessage = ({ data }) => this.#early.push(data);
  }

  /** From now on this window hears of everything that the others do with a board. */
  static async join(id: string): Promise<BoardWindows> {
    const name = `board-${id}`;
    let leave = () => {};
    const left = new Promise<void>((resolve) => {
      leave = resolve;
    });
    const isAlone = await navigator.locks.request(name, { ifAvailable: true }, (lock) => {
      // It waits until this lock has gone, and nobody else can come in between.
      void navigator.locks.request(name, { mode: 'shared' }, () => left);
      return lock !== null;
    });
    return new BoardWindows(new BroadcastChannel(name), isAlone, leave);
  }

  tell(message: WindowMessage): void {
    if (!this.#hasLeft) this.#channel.postMessage(message);
  }

  /** Tells also what was said since this window came. */
  listen(hear: (message: WindowMessage) => void): void {
    this.#channel.onmessage = ({ data }) => hear(data);
    for (const message of this.#early.splice(0)) hear(message);
  }

  leave(): void {
    this.#hasLeft = true;
    this.#channel.close();
    this.#leave();
  }
}
