/*
 * Links the context's voice chat with the board's state in both directions. Two flags, each false
 * by default, are tied to the notification that announces a change of that flag. The methods act
 * on the voice chat directly and assign no state themselves. Without a context or a voice chat,
 * they do nothing.
 */
import { type EngineClient, NotificationDomain, type VoiceChat, VoiceChatNotification } from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { fieldsOf, type StateOf } from './fields.ts';

const { mirror } = fieldsOf<ProjectContext, VoiceChat>((context) => context.voiceChat);

const fields = { isEnabled: mirror('isEnabled', false), isMuted: mirror('isMuted', false) };

export type VoiceChatState = StateOf<typeof fields>;
export const defaultVoiceChatState: Readonly<VoiceChatState> = initialStateOf(fields);

const VoiceChatFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.VoiceChat]: {
    [VoiceChatNotification.DidChangeIsEnabled]: ['isEnabled'],
    [VoiceChatNotification.DidChangeIsMuted]: ['isMuted'],
  },
});

/** The voice chat of the people who share the board. */
export class VoiceChatModule extends VoiceChatFields {
  setEnabled(isEnabled: boolean): void {
    if (this.context?.voiceChat) this.context.voiceChat.isEnabled = isEnabled;
  }

  mute(isMuted: boolean): void {
    this.context?.voiceChat?.mute(isMuted);
  }

  /**
   * Gives false rather than undefined when there is no voice chat to ask. An omitted `clients`
   * reaches the voice chat as an empty list.
   */
  isEveryoneMuted(clients: readonly EngineClient[] = []): boolean {
    return this.context?.voiceChat?.isEveryoneMuted(clients) ?? false;
  }

  muteEveryone(clients: readonly EngineClient[] = []): void {
    this.context?.voiceChat?.muteEveryone(clients);
  }
}
