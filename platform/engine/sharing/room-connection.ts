import { Emitter, type FromRoom, type Seen, type ToRoom } from '#common';
import type { Step } from '../records/index.ts';

type MessageEvents = {
  [Type in FromRoom['type']]: [message: Extract<FromRoom, { type: Type }>];
};

interface RoomEvents extends MessageEvents {
  /** The room can't be reached for now: what is drawn meanwhile waits. */
  lost: [];
}

/** What the connection needs of the board that is shared. */
interface SharedBoard {
  /** Who this page is on the board. */
  readonly author: string;
  /** Nothing while the board of the room hasn't come yet. */
  steps(): Step[] | undefined;
}

/** Milliseconds before another try, longer each time. */
const firstPause = 250;
const longestPause = 5000;

/**
 * The way to a room, over a WebSocket that is opened again whenever it breaks. Steps are kept until the room has numbered
 * them; one that arrives twice does no harm.
 */
export class RoomConnection extends Emitter<RoomEvents> {
  readonly #address: string;
  readonly #board: SharedBoard;
  readonly #name: string;
  #code: string | undefined;
  #pass: string | undefined;
  #seen: Seen | undefined;
  #socket: WebSocket | undefined;
  #isWelcome = false;
  #pause = firstPause;
  #timer: ReturnType<typeof setTimeout> | undefined;
  readonly #unheard = new Map<string, Step>();

  constructor({ address, board, name, code }: { address: string; board: SharedBoard; name: string; code?: string }) {
    super();
    this.#address = address;
    this.#board = board;
    this.#name = name;
    this.#code = code;
    this.#open();
  }

  get isOpen(): boolean {
    return this.#isWelcome;
  }

  /** The number of the last step that came. */
  get number(): number {
    return this.#seen?.number ?? 0;
  }

  sendStep(step: Step): void {
    this.#unheard.set(nameOf(step), step);
    this.say({ type: 'step', step });
  }

  /** Nothing is kept of what can't be said now. */
  say(message: ToRoom): void {
    if (this.#isWelcome) this.#socket?.send(JSON.stringify(message));
  }

  /** Forgets what came from the room and what it didn't take: it sends its whole board again. */
  startAnew(): void {
    this.#unheard.clear();
    this.#seen = undefined;
    this.#socket?.close();
  }

  /** Tries again at once where it waits to. */
  hurry(): void {
    if (this.#timer === undefined) return;
    clearTimeout(this.#timer);
    this.#open();
  }

  close(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const socket = this.#socket;
    this.#socket = undefined;
    this.#isWelcome = false;
    socket?.close();
  }

  #open(): void {
    this.#timer = undefined;
    const socket = new WebSocket(this.#address);
    this.#socket = socket;
    socket.addEventListener('open', () => {
      const join: ToRoom = {
        type: 'join',
        code: this.#code,
        name: this.#name,
        author: this.#board.author,
        pass: this.#pass,
        seen: this.#seen,
      };
      socket.send(JSON.stringify(join));
    });
    socket.addEventListener('message', ({ data }) => socket === this.#socket && this.#hear(JSON.parse(data)));
    socket.addEventListener('close', () => socket === this.#socket && this.#reopenLater());
  }

  #reopenLater(): void {
    if (this.#isWelcome) this.emit('lost');
    this.#isWelcome = false;
    this.#timer = setTimeout(() => this.#open(), this.#pause);
    this.#pause = Math.min(2 * this.#pause, longestPause);
  }

  #hear(message: FromRoom): void {
    if (message.type === 'welcome') this.#enter(message);
    if (message.type === 'pass') this.#pass = message.pass;
    if (message.type === 'step') {
      this.#unheard.delete(nameOf(message.step as Step));
      this.#count(message.number);
    }
    if (message.type === 'board') this.#count(message.number);
    if (message.type === 'ended') this.close();
    (this.emit as (name: string, message: FromRoom) => void).call(this, message.type, message);
  }

  #enter({ code, pass, memory, wantsBoard }: Extract<FromRoom, { type: 'welcome' }>): void {
    this.#isWelcome = true;
    this.#pause = firstPause;
    this.#code = code;
    this.#pass = pass;
    // Not even the board that the room began with, whose number is 0.
    if (this.#seen?.memory !== memory) this.#seen = { memory, number: -1 };
    // A room that has lost its memory may have lost steps with it that it had numbered.
    const steps = wantsBoard && this.#board.steps();
    if (steps) this.say({ type: 'board', steps, upTo: 0 });
    for (const step of this.#unheard.values()) this.say({ type: 'step', step });
  }

  #count(number: number): void {
    if (this.#seen && number > this.#seen.number) this.#seen = { ...this.#seen, number };
  }
}

function nameOf({ time, author }: Step): string {
  return `${time} ${author}`;
}
