import { type PageSettings, pageSettingsPath, type StorageAccess, storageAccessPath } from '#common';
import type { CloudFolder } from '#platform/engine';
import type { WhiteboardSDK } from '#whiteboard';

const maxWait = 20_000;

/**
 * Opens the folder of the signed-in user. Undefined for guests. Rejects if the cloud can't be reached. `renewSignIn` is
 * called when the cloud doesn't know the user any more.
 */
export async function openCloudFolder(
  sdk: WhiteboardSDK,
  renewSignIn: () => Promise<void>,
): Promise<CloudFolder | undefined> {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot open the cloud before loading SDK. Call initialize() first');
  const { storageAddress } = (await read(await ask(pageSettingsPath))) as PageSettings;
  sdk.cloudStorageAddress = storageAddress;
  return engine.openCloudFolder(async () => {
    const access = await requestAccess();
    if (access) return access;
    await renewSignIn();
    return requestAccess();
  });
}

/** Returns undefined if no user is signed in. */
async function requestAccess(): Promise<StorageAccess | undefined> {
  const answer = await ask(storageAccessPath);
  if (answer.status === 401) return undefined;
  const access = (await read(answer)) as StorageAccess;
  // The date of a panel may be years off, so only the remaining time of the keys counts.
  const now = Date.parse(answer.headers.get('Date') ?? '') || Date.now();
  return { ...access, expiresAt: access.expiresAt - now + Date.now() };
}

function ask(path: string): Promise<Response> {
  return fetch(path, { signal: AbortSignal.timeout(maxWait) });
}

function read(answer: Response): Promise<unknown> {
  if (!answer.ok) throw new Error(`The cloud answers ${answer.status}`);
  return answer.json();
}
