/**
 * What pages that share a whiteboard and the room that brings them together say to one another, as JSON texts. The room
 * knows nothing of boards: it numbers the steps and hands them on, and the pages bring them together.
 */

/** What somebody may do on a shared board. The numbers are those of the whiteboard's own vocabulary. */
export const RoomPermission = { Edit: 0, View: 1, Host: 2 } as const;
export type RoomPermission = (typeof RoomPermission)[keyof typeof RoomPermission];

/** A participant as all others see her. */
export interface RoomClient {
  readonly id: string;
  readonly name: string;
  readonly color: string;
  readonly permission: RoomPermission;
  /** She opened the room. She stays its owner when she makes somebody else the host. */
  readonly isOwner: boolean;
  /** Her microphone is on. */
  readonly audioEnabled: boolean;
  /** The account with which she is signed in; guests have none. The room alone says so. */
  readonly cloudUserId?: string;
}

/** What the host has laid down for all. */
export interface RoomRules {
  readonly preset: number;
  readonly isUnfollowingHostEnabled: boolean;
  readonly isEditModeFollowsHostEnabled: boolean;
  readonly isVoiceChatFollowsHostEnabled: boolean;
}

export type ToRoom =
  | {
      readonly type: 'join';
      /** Without one a new room is opened. */
      readonly code?: string;
      readonly name: string;
      /** Who this page is on the board: steps in any other name are refused. */
      readonly author: string;
      /** What the room handed out before: it proves who comes back, also to a room that has lost its memory. */
      readonly pass?: string;
      /** The last step that the page had of which memory. */
      readonly seen?: Seen;
    }
  | { readonly type: 'step'; readonly step: unknown }
  /** A whole board as steps: it takes the place of all steps up to a number. Others of its pieces follow a part. */
  | { readonly type: 'board'; readonly steps: readonly unknown[]; readonly upTo: number; readonly isPart?: boolean }
  /** The page can give these files, by their MD5. Their bytes go beside this connection (`roomFileAddress`). */
  | { readonly type: 'have'; readonly files: readonly string[] }
  /** Something that nobody keeps: a pointer, a line that is still being drawn, what is in view. */
  | { readonly type: 'live'; readonly what: unknown }
  /** For one other page: how two of them connect directly. */
  | { readonly type: 'signal'; readonly to: string; readonly data: unknown }
  | { readonly type: 'me'; readonly name?: string; readonly color?: string; readonly audioEnabled?: boolean }
  /** Without a `client` it holds for everybody but the host, and for whoever comes later. */
  | { readonly type: 'permit'; readonly client?: string; readonly permission: RoomPermission }
  /** A participant would like to be the host. */
  | { readonly type: 'ask-host' }
  | { readonly type: 'rules'; readonly rules: Partial<RoomRules> }
  /** The host lets somebody follow somebody, or everybody where there is no `client`. */
  | { readonly type: 'lead'; readonly client?: string; readonly to?: string }
  | { readonly type: 'mute'; readonly clients: readonly string[] }
  /** The host closes the room for all. */
  | { readonly type: 'end' };

export type FromRoom =
  | {
      readonly type: 'welcome';
      readonly id: string;
      readonly code: string;
      readonly pass: string;
      readonly memory: string;
      /** The room's clock, in milliseconds since 1970. */
      readonly now: number;
      readonly rules: RoomRules;
      /** This page may know more of the board than the room does: hers is wanted. */
      readonly wantsBoard: boolean;
    }
  /** For the next time, now that she may do something else. */
  | { readonly type: 'pass'; readonly pass: string }
  | { readonly type: 'clients'; readonly clients: readonly RoomClient[] }
  | { readonly type: 'step'; readonly number: number; readonly from: string; readonly step: unknown }
  /** Everything up to a number, in place of the steps themselves. Newer steps may come between its parts. */
  | { readonly type: 'board'; readonly number: number; readonly steps: readonly unknown[]; readonly isPart?: boolean }
  /** These are in the room by now: whoever misses one may fetch it. */
  | { readonly type: 'files'; readonly files: readonly string[] }
  /** The room hasn't got this file, and this page has. */
  | { readonly type: 'file-wanted'; readonly file: string }
  /** Too many steps have come together: the host's board is wanted. */
  | { readonly type: 'board-wanted' }
  /** The sender may only look, or the step is no step: it has reached nobody. */
  | { readonly type: 'refused'; readonly step: unknown }
  | { readonly type: 'live'; readonly from: string; readonly what: unknown }
  | { readonly type: 'signal'; readonly from: string; readonly data: unknown }
  | { readonly type: 'host-asked'; readonly client: string }
  | { readonly type: 'rules'; readonly rules: RoomRules }
  | { readonly type: 'lead'; readonly to?: string }
  | { readonly type: 'mute' }
  | { readonly type: 'ended'; readonly reason: EndReason };

export interface Seen {
  readonly memory: string;
  readonly number: number;
}

export type EndReason = 'no-such-room' | 'closed' | 'full' | 'too-large';

/** In bytes. */
export const largestRoomMessage = 32 * 1024 * 1024;

/** Where a page puts and gets a file of a room. It shows its pass in a header. */
export function roomFilePath(code: string, file: string): string {
  return `/rooms/${code}/files/${file}`;
}

export const roomPassHeader = 'room-pass';
export const mostRoomClients = 60;
export const longestRoomName = 60;

export const openRules: RoomRules = {
  preset: 0,
  isUnfollowingHostEnabled: true,
  isEditModeFollowsHostEnabled: false,
  isVoiceChatFollowsHostEnabled: false,
};
