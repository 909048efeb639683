import type { Notifications } from '../api/notifications.ts';
import type { Project } from '../project.ts';
import { Collaboration } from './collaboration.ts';
import { Following } from './following.ts';
import { VoiceChat } from './voice-chat.ts';

export type { Collaboration, EngineClient, MissingFile, RoomTicket } from './collaboration.ts';
export type { Following } from './following.ts';
export type { RoomAccess } from './room-file.ts';
export type { VoiceChat } from './voice-chat.ts';

/** The parts of a project that exist only if it can be shared. */
export interface Sharing {
  readonly collaboration: Collaboration;
  readonly following: Following;
  readonly voiceChat: VoiceChat;
}

export type CreateSharing = (project: Project, notifications: Notifications) => Sharing;

/** Makes projects shareable through the rooms at an address. Pages that share nothing load none of this code. */
export function sharingThrough(address: string): CreateSharing {
  return (project, notifications) => {
    const collaboration = new Collaboration(project, notifications, address);
    const voiceChat = new VoiceChat(notifications, collaboration);
    const following = new Following(project, notifications, collaboration, voiceChat);
    collaboration.onConnection = (shared) => {
      following.connect(shared);
      voiceChat.connect(shared);
    };
    return { collaboration, following, voiceChat };
  };
}
