import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { withoutQueryValues } from '#common';
import { accountOfRequest } from '../identity/account-of-request.ts';
import { derive } from '../identity/visitor.ts';
import type { Records } from '../records.ts';
import type { Rooms } from '../rooms/rooms.ts';
import type { Services } from '../services.ts';
import { serveStorage } from '../storage/serve-storage.ts';
import { sharedFile } from '../web/shared-files.ts';
import { findHandler } from './address-table.ts';
import { type Answer, problem, Refusal } from './answers.ts';
import { type Call, readCall } from './call.ts';
import { crossOriginHeaders, preflight } from './cross-origin.ts';
import { meetFailure } from './failures.ts';
import { withoutToken } from './request-log.ts';

/**
 * The path on which other copies of the suite keep a request open: when the connection breaks, the cloud has ended.
 * They send a random number as a challenge, and the response proves that the server can read the cloud's file. The
 * proof contains the port, so another program can't reuse it by passing the challenge on to the real cloud.
 */
export const presencePath = '/presence';
export const challengeHeader = 'quilvane-challenge';
export const proofHeader = 'quilvane-proof';

export function proveIdentity({ secret, port }: Pick<Records, 'secret' | 'port'>, challenge: string): string {
  return derive(secret, `presence ${port} ${challenge}`);
}

/** Timeout of a request: uploading a film may take long on a busy computer. */
const maxRequestTime = 60 * 60 * 1000;

/**
 * Creates the cloud's server. It can't handle requests before `services` returns something: the services need to know
 * the port first.
 */
export function createCloudServer(services: () => Services, rooms: Rooms): Server {
  const server = createServer((request, response) => {
    serve(request, response, services(), rooms).catch((error) => {
      const isGone = request.socket.destroyed;
      if (!isGone)
        console.error(
          `The local cloud failed to answer ${request.method} ${withoutToken(withoutQueryValues(request.url ?? ''))}:`,
          error,
        );
      response.destroy();
    });
  });
  server.requestTimeout = maxRequestTime;
  return server.on('upgrade', (request, socket, head) => rooms.connect(request, socket, head));
}

async function serve(
  request: IncomingMessage,
  response: ServerResponse,
  services: Services,
  rooms: Rooms,
): Promise<void> {
  const place = services.places.find(request.headers.host);
  if (!place) return send(response, problem(421, 'quilvane.wrong.host', 'This is no address of the cloud'));
  if (place.service === 'control' && request.url === presencePath) {
    const proof = proveIdentity(services.file.records, String(request.headers[challengeHeader]));
    response.writeHead(200, { [proofHeader]: proof }).flushHeaders();
    return;
  }
  if (place.service === 'storage') return serveStorage(request, response, place, services);
  if (place.service === 'whiteboard' && rooms.serveFile(request, response)) return;
  const call = await readCall(request, place);
  const headers = crossOriginHeaders(call, services.places);
  if (call.method === 'OPTIONS') return send(response, preflight(call, services.places), headers);
  const shared = sharedFile(call.url.pathname);
  if (shared) return send(response, shared, headers);

  const user = accountOfRequest(call, services);
  const seen = services.log.note(call, user);
  const failure = place.service === 'control' ? undefined : await meetFailure(call, user, services);
  const answer = failure ?? (await answerCall(call, services));
  if (answer === 'silence') return;
  if (answer === 'hang-up') {
    response.destroy();
    return;
  }
  services.file.save();
  seen.status = answer.status;
  send(response, answer, headers);
}

async function answerCall(call: Call, services: Services): Promise<Answer> {
  const handler = findHandler(call.service, call.method, call.url.pathname);
  if (!handler) return problem(404, 'quilvane.not.found', 'There is nothing at this address');
  try {
    return await handler(call, services);
  } catch (error) {
    if (error instanceof Refusal) return error.answer;
    throw error;
  }
}

function send(
  response: ServerResponse,
  { status, headers = {}, body }: Answer,
  more: Record<string, string> = {},
): void {
  for (const [name, value] of Object.entries({ ...headers, ...more })) {
    if (value.length > 0) response.setHeader(name, value as string | string[]);
  }
  response.writeHead(status).end(body);
}
