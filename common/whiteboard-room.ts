/**
 * The messages between pages that share a whiteboard and the room that connects them, as JSON. The room knows nothing
 * about boards: it numbers the steps and passes them on, and the pages merge them.
 */

/** What a participant may do on a shared board. The numbers are those of the whiteboard. */
export const RoomPermission = { Edit: 0, View: 1, Host: 2 } as const;
export type RoomPermission = (typeof RoomPermission)[keyof typeof RoomPermission];

/** A participant, as the others see her. */
export interface RoomClient {
  readonly id: string;
  readonly name: string;
  readonly color: string;
  readonly permission: RoomPermission;
  /** Whether she has opened the room. She stays its owner if she makes another participant the host. */
  readonly isOwner: boolean;
  /** Whether her microphone is on. */
  readonly audioEnabled: boolean;
  /** The account with which she is signed in; undefined for guests. Only the room sets this. */
  readonly cloudUserId?: string;
}

/** The host's settings for all participants. */
export interface RoomRules {
  readonly preset: number;
  readonly isUnfollowingHostEnabled: boolean;
  readonly isEditModeFollowsHostEnabled: boolean;
  readonly isVoiceChatFollowsHostEnabled: boolean;
}

export type ToRoom =
  | {
      readonly type: 'join';
      /** Without a code, a new room is opened. */
      readonly code?: string;
      readonly name: string;
      /** The name with which this page signs its steps. Steps under any other name are refused. */
      readonly author: string;
      /**
       * The pass that the room gave her before. It proves her identity when she reconnects, even if the room was
       * restarted.
       */
      readonly pass?: string;
      /** The last step that the page has received, and from which run of the room. */
      readonly seen?: Seen;
    }
  | { readonly type: 'step'; readonly step: unknown }
  /** A whole board as steps. It replaces all steps up to `upTo`. `isPart`: more parts follow. */
  | { readonly type: 'board'; readonly steps: readonly unknown[]; readonly upTo: number; readonly isPart?: boolean }
  /**
   * The page can provide these files, listed by MD5. Their content is sent outside this connection (`roomFilePath`).
   */
  | { readonly type: 'have'; readonly files: readonly string[] }
  /** Something that isn't stored: a pointer, a line that is still being drawn, or what is in view. */
  | { readonly type: 'live'; readonly what: unknown }
  /** For one other page: sets up a direct connection between the two. */
  | { readonly type: 'signal'; readonly to: string; readonly data: unknown }
  | { readonly type: 'me'; readonly name?: string; readonly color?: string; readonly audioEnabled?: boolean }
  /** Without a `client` this applies to everyone except the host, including those who join later. */
  | { readonly type: 'permit'; readonly client?: string; readonly permission: RoomPermission }
  /** A participant asks to become the host. */
  | { readonly type: 'ask-host' }
  | { readonly type: 'rules'; readonly rules: Partial<RoomRules> }
  /** The host makes one participant follow another, or all of them if there is no `client`. */
  | { readonly type: 'lead'; readonly client?: string; readonly to?: string }
  | { readonly type: 'mute'; readonly clients: readonly string[] }
  /** The host closes the room for everyone. */
  | { readonly type: 'end' };

export type FromRoom =
  | {
      readonly type: 'welcome';
      readonly id: string;
      readonly code: string;
      readonly pass: string;
      readonly memory: string;
      /** The room's clock (milliseconds since 1970). */
      readonly now: number;
      readonly rules: RoomRules;
      /** This page may have more of the board than the room, so it should send its own. */
      readonly wantsBoard: boolean;
    }
  /** A new pass for reconnecting, because her permission has changed. */
  | { readonly type: 'pass'; readonly pass: string }
  | { readonly type: 'clients'; readonly clients: readonly RoomClient[] }
  | { readonly type: 'step'; readonly number: number; readonly from: string; readonly step: unknown }
  /** The board up to `number`, instead of the single steps. Newer steps may arrive between its parts. */
  | { readonly type: 'board'; readonly number: number; readonly steps: readonly unknown[]; readonly isPart?: boolean }
  /** The room now has these files, so a page that lacks one can fetch it. */
  | { readonly type: 'files'; readonly files: readonly string[] }
  /** The room doesn't have this file, and this page does. */
  | { readonly type: 'file-wanted'; readonly file: string }
  /** Too many steps have accumulated, so the host should send the whole board. */
  | { readonly type: 'board-wanted' }
  /** The sender may only view, or the step is invalid. It wasn't passed on. */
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

/** Maximum size of a message (bytes). */
export const maxRoomMessageSize = 32 * 1024 * 1024;

/** The path for uploading and downloading a file of a room. The page sends its pass in a header. */
export function roomFilePath(code: string, file: string): string {
  return `/rooms/${code}/files/${file}`;
}

export const roomPassHeader = 'room-pass';
export const maxRoomClients = 60;
export const maxRoomNameLength = 60;

export const openRules: RoomRules = {
  preset: 0,
  isUnfollowingHostEnabled: true,
  isEditModeFollowsHostEnabled: false,
  isVoiceChatFollowsHostEnabled: false,
};
