import { roomFilePath, roomPassHeader } from '#common';
import type { FileHash } from '../records/index.ts';

/** The code and pass with which a page downloads the files of a room, also after that has ended. */
export interface RoomAccess {
  readonly code: string;
  readonly pass: string;
}

/** Uploads a file to a room, or downloads one. `address`: that of the rooms' connections. */
export function fetchRoomFile(
  address: string,
  { code, pass }: RoomAccess,
  file: FileHash,
  init: RequestInit = {},
): Promise<Response> {
  const url = new URL(roomFilePath(code, file), address.replace(/^ws/, 'http'));
  return fetch(url, { ...init, headers: { [roomPassHeader]: pass } });
}
