import { get, type Server } from 'node:http';
import { deploymentSettings } from './client-configuration.ts';
import { CloudFile } from './cloud-file.ts';
import { Grants } from './identity/grants.ts';
import { Tokens } from './identity/tokens.ts';
import { domain, Places } from './places.ts';
import { Failures } from './server/failures.ts';
import { RequestLog } from './server/request-log.ts';
import { createCloudServer, identityHeader, presencePath } from './server/server.ts';
import type { Lifetimes, Services } from './services.ts';

const hour = 60 * 60;

const usualLifetimes: Lifetimes = {
  code: 60,
  idToken: hour,
  refreshToken: 30 * 24 * hour,
  deviceCode: 10 * 60,
  webSession: 12 * hour,
  signOutToken: 24 * hour,
  picture: 24 * hour,
};

export const settingsName = 'settings.json';

export interface RunningCloud {
  services: Services;
  server: Server;
  settingsFile: string;
}

/** Runs the cloud of a folder in this process, unless another process does already. */
export async function runCloud(folder: string, lifetimes: Partial<Lifetimes> = {}): Promise<RunningCloud | undefined> {
  const file = await CloudFile.open(folder);
  let services: Services | undefined;
  const server = createCloudServer(() => services!);
  while (!(await listen(server, file.records.port))) {
    if (await isCloud(file.records.port, file.records.id)) return undefined;
    // Another program has the port. This changes the cloud's address, which nothing can help.
    file.choosePort();
  }
  // Nobody else writes the file from here on.
  file.reload();
  const places = new Places(file.records.port);
  services = {
    file,
    places,
    grants: new Grants(file),
    tokens: new Tokens(file, places),
    lifetimes: { ...usualLifetimes, ...lifetimes },
    failures: new Failures(),
    log: new RequestLog(),
  };
  return { services, server, settingsFile: file.put(settingsName, deploymentSettings(services)) };
}

export async function endCloud({ server, services }: RunningCloud): Promise<void> {
  const closed = new Promise<void>((resolve) => server.close(() => resolve()));
  services.file.save();
  server.closeAllConnections();
  await closed;
}

/** Calls back as soon as the cloud at a port has gone away. Answers how to stop listening, or nothing if none is there. */
export function followCloud(port: number, id: string, gone: () => void): Promise<(() => void) | undefined> {
  return new Promise((resolve) => {
    const options = {
      host: '127.0.0.1',
      port,
      path: presencePath,
      headers: { host: `${domain}:${port}` },
      agent: false,
    };
    const request = get(options, (response) => {
      request.setTimeout(0);
      const leave = () => {
        response.off('close', gone);
        request.destroy();
      };
      if (response.headers[identityHeader] !== id) {
        leave();
        resolve(undefined);
        return;
      }
      response.on('close', gone).on('error', () => {});
      response.resume();
      // Nobody stays only to watch.
      response.socket.unref();
      resolve(leave);
    });
    request.setTimeout(5000, () => request.destroy());
    request.on('error', () => resolve(undefined));
  });
}

async function isCloud(port: number, id: string): Promise<boolean> {
  const leave = await followCloud(port, id, () => {});
  leave?.();
  return leave !== undefined;
}

function listen(server: Server, port: number): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const fail = (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE' || error.code === 'EACCES') resolve(false);
      else reject(error);
    };
    server.once('error', fail);
    server.listen(port, '127.0.0.1', () => {
      server.off('error', fail);
      resolve(true);
    });
  });
}
