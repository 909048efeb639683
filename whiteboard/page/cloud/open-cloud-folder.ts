import { type PageSettings, pageSettingsPath, type StorageAccess, storageAccessPath } from '#common';
import type { CloudFolder } from '#platform/engine';
import type { WhiteboardSDK } from '#whiteboard';

/** The folder of whoever is signed in at the whiteboard. What is asked of it rejects where nobody is. */
export async function openCloudFolder(sdk: WhiteboardSDK): Promise<CloudFolder> {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot open the cloud before loading SDK. Call initialize() first');
  const { storageAddress } = (await ask<PageSettings>(pageSettingsPath)).content;
  sdk.cloudStorageAddress = storageAddress;
  return engine.openCloudFolder(requestAccess);
}

async function requestAccess(): Promise<StorageAccess> {
  const { content, isAhead } = await ask<StorageAccess>(storageAccessPath);
  return { ...content, expiresAt: content.expiresAt + isAhead };
}

/** `isAhead` says by how much this page's clock is ahead of the cloud's (milliseconds): a panel may live in another year. */
async function ask<Content>(path: string): Promise<{ content: Content; isAhead: number }> {
  const answer = await fetch(path);
  if (!answer.ok) throw new Error(`The cloud answers ${answer.status}`);
  const time = Date.parse(answer.headers.get('Date') ?? '');
  return { content: await answer.json(), isAhead: time ? Date.now() - time : 0 };
}
