/** How often the room is asked for an answer. */
const interval = 2500;
/** How long the room may be silent. */
const maxSilence = 12_000;

/**
 * Minimum speed of a working connection (characters per millisecond). The room answers only after it has received all
 * earlier messages, so it may be silent for as long as these take at this speed.
 */
const minSpeed = 20;
/** Length of the part of a board or of a file that is being transferred (characters). */
const partLength = 1024 * 1024;

interface HeartbeatOptions {
  /** Asks the room to answer with the same number: how many characters were sent before. */
  readonly ping: (sent: number) => void;
  /** Whether a board is arriving, or a file is being transferred. */
  readonly isBusy: () => boolean;
  /** How many times the usual silence is allowed. */
  readonly patience: number;
  /** Called if the room has been silent for too long. */
  readonly lost: () => void;
}

/**
 * Notices that a connection to a room no longer works, although it is still open. The browser needs minutes for that. The
 * ticks of the timer are counted instead of the time, because a page that was asleep or busy gets the answers afterwards.
 */
export class Heartbeat {
  readonly #timer: ReturnType<typeof setInterval>;
  #silence = 0;
  #sent = 0;
  #answered = 0;

  constructor({ ping, isBusy, patience, lost }: HeartbeatOptions) {
    this.#timer = setInterval(() => {
      const unanswered = this.#sent - this.#answered + (isBusy() ? partLength : 0);
      if (this.#silence >= patience * (maxSilence + unanswered / minSpeed)) {
        this.stop();
        lost();
        return;
      }
      this.#silence += interval;
      ping(this.#sent);
    }, interval);
  }

  /** Called with the length of each message to the room. */
  addSent(length: number): void {
    this.#sent += length;
  }

  /** Called for each message of the room. `answered`: the number in its answer to a ping. */
  hear(answered = this.#answered): void {
    this.#silence = 0;
    this.#answered = answered;
  }

  stop(): void {
    clearInterval(this.#timer);
  }
}
