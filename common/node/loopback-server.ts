import type { Server } from 'node:http';
import { type AddressInfo, createServer, type Server as SocketServer } from 'node:net';

/** Errors of a port that another program uses, or that the system reserves, as Windows does with whole ranges. */
const taken: readonly unknown[] = ['EADDRINUSE', 'EACCES'];

/** Returns false if the port is taken. */
export async function triesToListen(
  server: { listen(port: number): Promise<unknown> },
  port: number,
): Promise<boolean> {
  try {
    await server.listen(port);
    return true;
  } catch (error) {
    if (isPortTaken(error)) return false;
    throw error;
  }
}

/**
 * Makes an HTTP server reachable from this computer only, at both addresses of "localhost". Browsers try [::1] before
 * 127.0.0.1, so another program that listens there would get keys and cookies that are meant for the server.
 */
export class LoopbackServer {
  readonly #server: Server;
  readonly #second = createServer({ allowHalfOpen: true, noDelay: true }, (socket) => {
    this.#server.emit('connection', socket);
  });

  constructor(server: Server) {
    this.#server = server;
  }

  /** Rejects if another program uses the port at either address. Returns the port. */
  async listen(wanted: number): Promise<number> {
    await listen(this.#server, wanted, '127.0.0.1');
    const { port } = this.#server.address() as AddressInfo;
    try {
      await listen(this.#second, port, '::1');
    } catch (error) {
      // After any other error the computer has no IPv6, and browsers don't find anybody there.
      if (isPortTaken(error)) {
        await this.close();
        throw error;
      }
    }
    return port;
  }

  /** Resolves when all connections have ended. Requests are cut off, but not WebSockets. */
  async close(): Promise<void> {
    const closed = Promise.all([close(this.#server), close(this.#second)]);
    this.#server.closeAllConnections();
    await closed;
  }

  /** Lets the process end although the server listens. */
  unref(): void {
    this.#server.unref();
    this.#second.unref();
    this.#server.on('connection', (socket) => socket.unref());
  }
}

function isPortTaken(error: unknown): boolean {
  return taken.includes((error as NodeJS.ErrnoException).code);
}

function listen(server: SocketServer, port: number, host: string): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, () => {
      server.off('error', reject);
      resolve();
    });
  });
}

/** Also resolves for a server that doesn't listen. */
function close(server: SocketServer): Promise<void> {
  return new Promise((resolve) => server.close(() => resolve()));
}
