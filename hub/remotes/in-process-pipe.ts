/*
 * Connects two parties in one process as if a socket lay between them. The two ends of a pair hold
 * each other, and both frames and closing travel in microtasks, so no handler runs inside the
 * caller's send or close. The one-shot dial offers such an end to code that expects to connect by
 * dialling.
 */
import { Emitter, type Remover } from '#common';
import { TerminalDialError } from './link-errors.ts';
import type { Dial, PeerConnection } from './peer-connection.ts';
import type { RemoteEnvelope } from './remote-envelope.ts';

/** One end of a link inside this process. */
export class InProcessPipe implements PeerConnection {
  readonly #events = new Emitter<{ frame: [frame: RemoteEnvelope]; close: [] }>(
    (name) => `widget-remote: error in ${name} handler`,
  );
  #peer: InProcessPipe | undefined;
  #state: 'open' | 'closed' = 'open';

  static createPair(): [InProcessPipe, InProcessPipe] {
    const [one, other] = [new InProcessPipe(), new InProcessPipe()];
    one.#peer = other;
    other.#peer = one;
    return [one, other];
  }

  get state(): 'open' | 'closed' {
    return this.#state;
  }

  /** Sends a frame in a microtask, as a copy, so that the ends share no objects. */
  send(frame: RemoteEnvelope): void {
    if (this.#state !== 'open') return;
    // Going through JSON drops undefined properties: { a: 1, b: undefined } arrives as { a: 1 }.
    const copy = JSON.parse(JSON.stringify(frame));
    queueMicrotask(() => this.#peer?.receive(copy));
  }

  onFrame(handler: (frame: RemoteEnvelope) => void): Remover {
    return this.#events.on('frame', handler);
  }

  onClose(handler: () => void): Remover {
    return this.#events.on('close', handler);
  }

  close(): void {
    if (this.#state === 'closed') return;
    // Changes at once, so frames still on their way to this end are dropped. The peer then closes
    // too and calls back, and the check above ends the circle.
    this.#state = 'closed';
    queueMicrotask(() => {
      this.#events.emit('close');
      this.#events.removeAllListeners();
      this.#peer?.close();
    });
  }

  private receive(frame: RemoteEnvelope): void {
    if (this.#state === 'open') this.#events.emit('frame', frame);
  }
}

export function createOneShotDial(end: PeerConnection): Dial {
  let used = false;
  return async () => {
    if (used) throw new TerminalDialError('widget-remote: the self-join link is one-shot');
    used = true;
    return end;
  };
}
