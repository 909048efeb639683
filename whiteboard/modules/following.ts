/*
 * Mirrors the engine's settings for following and passes requests to follow or unfollow on to it.
 * The four settings are writable fields, so `moduleOf` makes their getters and setters. A setter
 * writes to the engine, and the store takes the value over when the matching notification arrives.
 * The object `context.following` can be missing even in an open project: then settings read as
 * their fallbacks, and writes and requests have no effect.
 */
import {
  type EngineClient,
  type Following,
  FollowingNotification,
  FollowingPreset,
  NotificationDomain,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { fieldsOf, type StateOf } from './fields.ts';

/**
 * `choice` wraps the written value and `value` doesn't: `setPreset(p)` stores `{ value: p }`,
 * while `setIsUnfollowingHostEnabled(true)` stores plain true.
 */
const { value, choice } = fieldsOf<ProjectContext, Following>((context) => context.following);

const fields = {
  preset: choice('preset', FollowingPreset.Custom as FollowingPreset),
  isUnfollowingHostEnabled: value('isUnfollowingHostEnabled', false),
  isEditModeFollowsHostEnabled: value('isEditModeFollowsHostEnabled', false),
  isVoiceChatFollowsHostEnabled: value('isVoiceChatFollowsHostEnabled', false),
};

export type FollowingState = StateOf<typeof fields>;
export const defaultFollowingState: Readonly<FollowingState> = initialStateOf(fields);

const FollowingFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Following]: {
    [FollowingNotification.DidChangePreset]: ['preset'],
    [FollowingNotification.DidChangeIsUnfollowingHostEnabled]: ['isUnfollowingHostEnabled'],
    [FollowingNotification.DidChangeIsEditModeFollowsHostEnabled]: ['isEditModeFollowsHostEnabled'],
    [FollowingNotification.DidChangeIsVoiceChatFollowsHostEnabled]: ['isVoiceChatFollowsHostEnabled'],
  },
});

/**
 * The id is enough, so the caller needs no complete client object.
 */
type Client = Pick<EngineClient, 'id'>;

/** Lets people follow what somebody else sees. */
export class FollowingModule extends FollowingFields {
  /**
   * Another name for the generated setter, as are the next two methods.
   */
  setUnfollowingHostEnabled(isEnabled: boolean): void {
    this.setIsUnfollowingHostEnabled(isEnabled);
  }

  setEditModeFollowsHostEnabled(isEnabled: boolean): void {
    this.setIsEditModeFollowsHostEnabled(isEnabled);
  }

  setVoiceChatFollowsHostEnabled(isEnabled: boolean): void {
    this.setIsVoiceChatFollowsHostEnabled(isEnabled);
  }

  /**
   * False can also mean that the engine has no object for following, not just that it refuses.
   */
  canFollow(client: Client): boolean {
    return this.context?.following?.canFollow(client) ?? false;
  }

  follow(client: Client): void {
    this.context?.following?.follow(client);
  }

  canUnfollow(): boolean {
    return this.context?.following?.canUnfollow() ?? false;
  }

  unfollow(): void {
    this.context?.following?.unfollow();
  }

  discardUnfollow(): void {
    this.context?.following?.discardUnfollow();
  }

  canMakeClientFollowOtherClient(client: Client, other: Client): boolean {
    return this.context?.following?.canMakeClientFollowOtherClient(client, other) ?? false;
  }

  makeClientFollowOtherClient(client: Client, other: Client): void {
    this.context?.following?.makeClientFollowOtherClient(client, other);
  }

  canMakeEveryoneFollow(): boolean {
    return this.context?.following?.canMakeEveryoneFollow() ?? false;
  }

  makeEveryoneFollow(client: Client): void {
    this.context?.following?.makeEveryoneFollow(client);
  }
}
