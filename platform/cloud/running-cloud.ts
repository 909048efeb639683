import { randomBytes } from 'node:crypto';
import { get } from 'node:http';
import { join } from 'node:path';
import { pause } from '#common';
import { LoopbackServer, triesToListen } from '#common/node';
import { deploymentSettings } from './client-configuration.ts';
import { CloudFile } from './cloud-file.ts';
import { Grants } from './identity/grants.ts';
import { Tokens } from './identity/tokens.ts';
import { sameText } from './identity/visitor.ts';
import type { Records } from './records.ts';
import { Rooms } from './rooms/rooms.ts';
import { Failures } from './server/failures.ts';
import { RequestLog } from './server/request-log.ts';
import { challengeHeader, createCloudServer, presencePath, proofHeader, proveIdentity } from './server/server.ts';
import { domain, ServiceAddresses } from './service-addresses.ts';
import type { Lifetimes, Services } from './services.ts';
import { ObjectStore } from './storage/object-store.ts';

const hour = 60 * 60;

const defaultLifetimes: Lifetimes = {
  code: 60,
  idToken: hour,
  refreshToken: 30 * 24 * hour,
  deviceCode: 10 * 60,
  webSession: 12 * hour,
  signOutToken: 24 * hour,
  picture: 24 * hour,
  storageKeys: hour,
};

export const settingsName = 'settings.json';

export interface RunningCloud {
  services: Services;
  rooms: Rooms;
  server: LoopbackServer;
  settingsFile: string;
}

/** Runs the cloud of a folder in this process. Returns undefined if another process does already. */
export async function runCloud(
  folder: string,
  { lifetimes = {}, webPages }: { lifetimes?: Partial<Lifetimes>; webPages?: string } = {},
): Promise<RunningCloud | undefined> {
  const file = await CloudFile.open(folder);
  let services: Services | undefined;
  const rooms = new Rooms(() => services!);
  const server = new LoopbackServer(createCloudServer(() => services!, rooms));
  if (!(await claimPort(server, file))) return undefined;
  const places = new ServiceAddresses(file.records.port);
  services = {
    file,
    places,
    grants: new Grants(file),
    tokens: new Tokens(file, places),
    lifetimes: { ...defaultLifetimes, ...lifetimes },
    failures: new Failures(),
    log: new RequestLog(),
    objects: new ObjectStore(join(folder, 'storage')),
    roomObjects: new ObjectStore(join(folder, 'rooms')),
    webPages,
  };
  rooms.findKept();
  return { services, rooms, server, settingsFile: file.put(settingsName, deploymentSettings(services)) };
}

/**
 * Listens on the cloud's port. The process that succeeds runs the cloud and writes its file. Returns false if another
 * one does already.
 */
async function claimPort(server: LoopbackServer, file: CloudFile): Promise<boolean> {
  for (let tries = 1; ; tries += 1) {
    const { port } = file.records;
    const isOurs = await triesToListen(server, port);
    const found = isOurs ? undefined : await followCloud(file.records, () => {});
    if (typeof found === 'function') {
      found();
      return false;
    }
    file.reload();
    const hasMoved = file.records.port !== port;
    if (isOurs && !hasMoved) return true;
    if (isOurs) await server.close();
    else if (hasMoved) continue;
    // The port belongs to a cloud that is just starting or ending, so it doesn't respond.
    else if (found === 'nobody' && tries < 50) await pause(50);
    // Another program uses the port, so the cloud's address has to change.
    else file.choosePort();
  }
}

export async function endCloud({ server, rooms, services }: RunningCloud): Promise<void> {
  try {
    services.file.save();
  } catch (error) {
    console.error('The local cloud could not be saved:', error);
  }
  rooms.close();
  await server.close();
}

/**
 * Calls `gone` when the cloud at a port has ended. Returns a function that stops watching, `stranger` if another
 * program uses the port, or `nobody` if there is no connection.
 */
export function followCloud(cloud: Readonly<Records>, gone: () => void): Promise<(() => void) | 'stranger' | 'nobody'> {
  const { port } = cloud;
  const challenge = randomBytes(32).toString('base64url');
  return new Promise((resolve) => {
    const options = {
      host: '127.0.0.1',
      port,
      path: presencePath,
      headers: { host: `${domain}:${port}`, [challengeHeader]: challenge },
      agent: false,
    };
    const request = get(options, (response) => {
      request.setTimeout(0);
      const leave = () => {
        response.off('close', gone);
        request.destroy();
      };
      if (!sameText(String(response.headers[proofHeader]), proveIdentity(cloud, challenge))) {
        leave();
        resolve('stranger');
        return;
      }
      response.on('close', gone).on('error', () => {});
      response.resume();
      // Watching the cloud must not keep the process running.
      response.socket.unref();
      resolve(leave);
    });
    request.setTimeout(5000, () => {
      resolve('stranger');
      request.destroy();
    });
    request.on('error', () => resolve('nobody'));
  });
}
