import {
  type EngineNotification,
  type EnginePlayerState,
  MultimediaNotification,
  NotificationDomain,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { Field, StateOf } from './fields.ts';

const none: readonly string[] = [];

const activePlayerIds: Field<ProjectContext, readonly string[]> = {
  read: ({ multimedia }) => multimedia?.playerIds,
  fallback: none,
  initial: none,
};

const activePlayerState: Field<ProjectContext, ReadonlyMap<string, EnginePlayerState>> = {
  read: ({ multimedia }) => {
    const states = multimedia?.playerIds.map((id) => [id, stateOf(multimedia, id)] as const) ?? [];
    return new Map(states.filter((entry): entry is readonly [string, EnginePlayerState] => entry[1] !== undefined));
  },
  fallback: new Map(),
  initial: new Map(),
};

const fields = { activePlayerIds, activePlayerState };

export type MultimediaState = StateOf<typeof fields>;
export const defaultMultimediaState: Readonly<MultimediaState> = initialStateOf(fields);

const MultimediaFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Multimedia]: { [MultimediaNotification.DidChangePlayerIds]: 'all' },
});

/** The players of the board’s sounds and videos, as far as they are open. */
export class MultimediaModule extends MultimediaFields {
  protected override notify(notification: EngineNotification): void {
    super.notify(notification);
    const { domain, type, value } = notification;
    if (domain.value !== NotificationDomain.Multimedia || type !== MultimediaNotification.DidChangePlayerState) return;
    const { uniqueId } = value as { uniqueId: string };
    const state = this.playerStateFor(uniqueId);
    if (!state || !this.store) return;
    const others = this.store.getState().activePlayerState;
    this.store.setState({ activePlayerState: new Map(others).set(uniqueId, state) });
  }

  get playerIds(): readonly string[] {
    return this.context?.multimedia?.playerIds ?? none;
  }

  playerStateFor(id: string): EnginePlayerState | undefined {
    return stateOf(this.context?.multimedia, id);
  }

  play(id: string): void {
    this.context?.multimedia?.play(id);
  }

  pause(id: string): void {
    this.context?.multimedia?.pause(id);
  }

  turnLoopingOn(id: string): void {
    this.context?.multimedia?.turnLoopingOn(id);
  }

  turnLoopingOff(id: string): void {
    this.context?.multimedia?.turnLoopingOff(id);
  }

  /** Volume and progress change by gestures, which start, continue and end. Both go from 0 to 1. */
  startChangingVolume(id: string): void {
    this.context?.multimedia?.startChangingVolume(id);
  }

  changeVolume(id: string, volume: number): void {
    this.context?.multimedia?.changeVolume(id, volume);
  }

  endChangingVolume(id: string): void {
    this.context?.multimedia?.endChangingVolume(id);
  }

  setVolumeMax(id: string): void {
    this.#setVolume(id, 1);
  }

  setVolumeMin(id: string): void {
    this.#setVolume(id, 0);
  }

  startChangingProgress(id: string): void {
    this.context?.multimedia?.startChangingProgress(id);
  }

  changeProgress(id: string, progress: number): void {
    this.context?.multimedia?.changeProgress(id, progress);
  }

  endChangingProgress(id: string, progress: number): void {
    this.context?.multimedia?.endChangingProgress(id, progress);
  }

  close(id: string): void {
    this.context?.multimedia?.close(id);
  }

  #setVolume(id: string, volume: number): void {
    this.startChangingVolume(id);
    this.changeVolume(id, volume);
    this.endChangingVolume(id);
  }
}

/** Copies the rectangle, because the engine may change its own later. */
function stateOf(multimedia: ProjectContext['multimedia'], id: string): EnginePlayerState | undefined {
  const state = multimedia?.playerStateFor(id);
  if (!state) return undefined;
  const { origin, size } = state.boundingRect;
  return { ...state, boundingRect: { origin: { ...origin }, size: { ...size } } };
}
