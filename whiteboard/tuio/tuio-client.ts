import { parseTuioBundle, type TuioFrame } from './frame.ts';
import { logTuio, type TuioLogLevel } from './log.ts';
import { parseOscPacket } from './osc.ts';
import { TuioPointerEmulator } from './pointer-emulator.ts';

export interface TuioClientOptions {
  /** The id of the element that is touched. */
  targetId?: string;
  hostname?: string;
  port?: number;
  logLevel?: TuioLogLevel;
}

const maxConnectionRetries = 3;
/** How long the window may be without the focus before the client disconnects. */
const timeout = 5 * 60 * 1000;

/** Listens to the panel's touch server while the page's window has the focus. */
export class TuioClient {
  readonly #address: string;
  readonly #port: number;
  readonly #emulator = new TuioPointerEmulator();
  readonly #listeners = new AbortController();
  #targetId: string | undefined;
  #logLevel: TuioLogLevel;
  #socket: WebSocket | undefined;
  #lastFrame: TuioFrame | undefined;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;
  #blurTimer: ReturnType<typeof setTimeout> | undefined;
  #attempts = 0;
  #isWanted = false;
  #wasConnected = false;
  #hasFocus = document.hasFocus();

  constructor({ targetId, hostname = 'localhost', port = 3456, logLevel = 'info' }: TuioClientOptions = {}) {
    this.#address = `ws://${hostname}:${port}`;
    this.#port = port;
    this.#targetId = targetId;
    this.#logLevel = logLevel;
    const { signal } = this.#listeners;
    window.addEventListener('focus', () => this.#focused(), { signal });
    window.addEventListener('blur', () => this.#blurred(), { signal });
  }

  get isConnected(): boolean {
    return this.#socket?.readyState === WebSocket.OPEN;
  }

  connect(): void {
    if (this.isConnected || this.#retryTimer) {
      this.#log('debug', 'Connect called while already connected');
      return;
    }
    this.#log('info', 'Looking for WebSocket connection', this.#port);
    this.#attempts = 0;
    this.#isWanted = true;
    this.#attempt();
  }

  disconnect(): void {
    if (this.isConnected) this.#log('info', 'Disconnecting from TUIO server');
    else this.#log('debug', 'Disconnect called while not connected');
    this.#isWanted = false;
    this.#close();
  }

  destroy(): void {
    this.disconnect();
    this.#listeners.abort();
  }

  setTargetId(id: string | undefined): void {
    if (id === this.#targetId) return;
    if (this.isConnected) this.#setRole('');
    this.#targetId = id;
    if (this.isConnected) this.#setRole('application');
  }

  setLogLevel(level: TuioLogLevel = 'info'): void {
    this.#logLevel = level;
  }

  #attempt(): void {
    this.#attempts++;
    this.#log('debug', `Connecting attempt ${this.#attempts}`);
    this.#close();
    this.#stopTimers();
    this.#log('debug', 'Creating WebSocket connection');
    const socket = new WebSocket(this.#address);
    socket.binaryType = 'arraybuffer';
    socket.onopen = () => this.#opened();
    socket.onerror = () => this.#failed();
    socket.onclose = () => this.#closed();
    socket.onmessage = ({ data }) => this.#receive(data);
    this.#socket = socket;
  }

  #opened(): void {
    clearTimeout(this.#retryTimer);
    this.#retryTimer = undefined;
    this.#setRole('application');
    this.#attempts = 0;
    this.#wasConnected = true;
    this.#log('info', 'Connected to WebSocket server');
  }

  #failed(): void {
    this.#log('debug', 'WebSocket connection error');
    if (this.#isWanted && this.#hasFocus) this.#retry();
  }

  #closed(): void {
    this.#log('debug', 'WebSocket connection closed');
    this.#setRole('');
    if (this.#isWanted && this.#wasConnected && this.#hasFocus) this.#retry();
    else this.#close();
  }

  #retry(): void {
    // A refused connection reports an error and then a close. The first has already scheduled the next attempt.
    if (this.#retryTimer) return;
    if (this.#attempts < maxConnectionRetries) {
      this.#retryTimer = setTimeout(() => {
        this.#retryTimer = undefined;
        this.#attempt();
      }, this.#attempts * 1000);
    } else {
      this.#log('debug', 'Connection unavailable after', maxConnectionRetries, 'retries');
      this.#close();
    }
  }

  /** Also ends the current contacts. */
  #close(): void {
    const socket = this.#socket;
    if (!socket) return;
    this.#log('debug', 'Closing WebSocket connection');
    this.#stopTimers();
    this.#setRole('');
    this.#lastFrame = undefined;
    socket.onopen = null;
    socket.onerror = null;
    socket.onclose = null;
    socket.onmessage = null;
    socket.close();
    this.#socket = undefined;
    this.#emulator.endAllActivePointers();
  }

  #stopTimers(): void {
    clearTimeout(this.#retryTimer);
    clearTimeout(this.#blurTimer);
    this.#retryTimer = undefined;
    this.#blurTimer = undefined;
  }

  #focused(): void {
    this.#hasFocus = true;
    clearTimeout(this.#blurTimer);
    this.#blurTimer = undefined;
    if (this.#isWanted && !this.isConnected) this.connect();
  }

  #blurred(): void {
    this.#hasFocus = false;
    if (!this.isConnected || this.#blurTimer) return;
    this.#blurTimer = setTimeout(() => {
      this.#log('warn', 'Disconnecting after 5 minutes of inactivity');
      this.#close();
    }, timeout);
  }

  #receive(data: unknown): void {
    if (!this.#hasFocus) {
      this.#log('debug', 'Message ignored (window not focused)');
      return;
    }
    try {
      if (!(data instanceof ArrayBuffer) || data.byteLength === 0) throw new Error('Empty message data');
      this.#process(parseTuioBundle(parseOscPacket(new Uint8Array(data))));
    } catch (error) {
      this.#log('error', 'Error parsing TUIO message:', error);
    }
  }

  #process(frame: TuioFrame): void {
    if (frame.frameId <= (this.#lastFrame?.frameId ?? 0)) {
      this.#log('warn', 'Skipping out of order frame');
      return;
    }
    const emulator = this.#emulator;
    for (const cursor of frame.cursors) {
      if (emulator.pointerIsActive(cursor.tuioId)) {
        this.#log('silly', 'Pointer Move');
        emulator.pointerMove(cursor);
      } else {
        this.#log('debug', 'Pointer Start');
        emulator.pointerStart(cursor);
      }
    }
    for (const id of emulator.getActivePointerIds()) {
      if (frame.alive.includes(id)) continue;
      this.#log('debug', 'Pointer End');
      emulator.pointerEnd(id);
    }
    if (frame.cursors.length === 0) this.#log('silly', 'Process Empty Frame');
    this.#lastFrame = frame;
  }

  /** Sets the role that tells screen readers that the element handles touches itself. */
  #setRole(role: string): void {
    const target = this.#targetId ? document.getElementById(this.#targetId) : document.body;
    this.#log('debug', this.#targetId ? 'Setting canvas role' : 'Setting body role', role || 'none');
    target?.setAttribute('role', role);
  }

  #log(level: TuioLogLevel, message: string, ...rest: unknown[]): void {
    logTuio(this.#logLevel, level, message, ...rest);
  }
}
