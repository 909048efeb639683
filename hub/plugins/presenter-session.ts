/*
 * Runs one presenter slot on a messaging service that it destroys at the end. Two projectors turn
 * changes of the widget store and of the hub's info into patches, which go out under separate
 * types on the slot's own topic. The presenter asks for a snapshot of both, which also marks it as
 * attached, and can follow the patches from there. The producer has to be started before that
 * request, or the request fails.
 */
import type { Remover } from '#common';
import type { HubInfo, WidgetHub } from '../core/widget-hub.ts';
import type { MessagingService } from '../messaging/index.ts';
import type { InvokeMeta } from '../protocol/index.ts';
import { createStoreSource, StoreProjector } from '../stores/store-projector.ts';
import type { WidgetStore, WidgetStoreState } from '../stores/widget-store.ts';
import { presenterCommands } from './presenter-commands.ts';

export const PRESENTER_CAPABILITY = 'presenter';
const PRESENTER_PATCHES = 'presenter.patches';
export const PRESENTER_INFO_PATCHES = 'presenter.info-patches';

export function presenterTopic(channelId: string): string {
  return `local/presenter/${channelId}`;
}

export type PresenterState = Pick<WidgetStoreState, 'types' | 'widgets'>;

export interface PresenterSlotInfo {
  channelId: string;
  /** Pending until the presenter has read the state; detached when the slot is closed. */
  state: 'pending' | 'attached' | 'detached';
  surface?: unknown;
}

export interface PresenterSessionOptions {
  channelId: string;
  messaging: MessagingService;
  capabilities: readonly string[];
  surface?: unknown;
}

/** One open presenter slot: its private channel, the state that it sends, and the commands that it accepts. */
export class PresenterSession {
  readonly channelId: string;
  state: PresenterSlotInfo['state'] = 'pending';
  readonly #options: PresenterSessionOptions;
  readonly #removers: Remover[] = [];
  #stateProducer: StoreProjector<PresenterState> | undefined;
  #infoProducer: StoreProjector<HubInfo> | undefined;

  constructor(options: PresenterSessionOptions) {
    this.channelId = options.channelId;
    this.#options = options;
  }

  current(): PresenterSlotInfo {
    return { channelId: this.channelId, state: this.state, surface: this.#options.surface };
  }

  startProducer(store: WidgetStore): void {
    this.#stateProducer = this.#produce(PRESENTER_PATCHES, {
      read: () => ({ types: store.getTypes(), widgets: store.getWidgets() }),
      subscribe: (changed) => store.subscribeWidgets(changed),
    });
  }

  /** Registers the commands. Each one checks its caller first. */
  registerCommands(hub: WidgetHub, onStateRead: () => void): void {
    this.#infoProducer = this.#produce(PRESENTER_INFO_PATCHES, {
      read: () => hub.info.getState(),
      subscribe: (changed) => hub.info.subscribe(changed),
    });
    this.#handle('presenter.get-state', () => {
      // The slot counts as attached before the snapshots are taken.
      onStateRead();
      if (!this.#stateProducer || !this.#infoProducer) {
        throw new Error(
          'PresenterSession received a presenter.get-state request before startProducer() wired the producer',
        );
      }
      // Both snapshots come from the projectors that also send the patches, not directly from the
      // stores.
      return { state: this.#stateProducer.getSnapshot(), info: this.#infoProducer.getSnapshot() };
    });
    for (const [operation, { run, echoed }] of Object.entries(presenterCommands)) {
      this.#handle(operation, async (args, { channelId }) => {
        // Wrapped in a function, so that the command starts inside `withEcho` and its changes get
        // their origin. Missing arguments become an empty object, because the commands destructure
        // them.
        const work = () => run(hub, args ?? {});
        // Only null and undefined turn into `ok`; a command that returns false or 0 sends just
        // that.
        return (await (echoed ? this.withEcho(channelId, work) : work())) ?? { ok: true };
      });
    }
  }

  /**
   * Two conditions must hold: the call comes from this slot's channel, and the session was created
   * with the presenter capability. The same error is thrown whichever of them fails.
   */
  guard({ channelId }: Pick<InvokeMeta, 'channelId'>): void {
    if (channelId === this.channelId && this.#options.capabilities.includes(PRESENTER_CAPABILITY)) return;
    throw new Error(`Channel "${channelId}" is not permitted to run presenter commands (missing "presenter")`);
  }

  /** Runs an action whose changes aren't sent back to the channel that caused it. */
  withEcho<Result>(channelId: string, action: () => Result): Result {
    // Without a producer there are no state patches to hold back, so the action simply runs.
    return this.#stateProducer ? this.#stateProducer.withOrigin(channelId, action) : action();
  }

  /**
   * The handlers go first, so that no new command arrives while the rest is taken down. The
   * messaging service goes last, as it is still needed to close the channel.
   */
  async dispose(): Promise<void> {
    // `splice(0)` empties the list while returning it, so no remover runs twice.
    for (const remove of this.#removers.splice(0)) remove();
    this.#stateProducer?.dispose();
    this.#infoProducer?.dispose();
    await this.#options.messaging.closeChannel(this.channelId);
    this.#options.messaging.destroy();
  }

  /**
   * Registers an operation behind the guard and keeps its remover for `dispose`. Handlers
   * registered on the messaging service directly would skip both.
   */
  #handle(operation: string, handler: (args: unknown, meta: InvokeMeta) => unknown): void {
    const guarded = (args: unknown, meta: InvokeMeta) => {
      this.guard(meta);
      return handler(args, meta);
    };
    this.#removers.push(this.#options.messaging.handle(operation, guarded));
  }

  #produce<State extends object>(
    type: string,
    state: { read(): State; subscribe(changed: () => void): Remover },
  ): StoreProjector<State> {
    return new StoreProjector({
      source: createStoreSource(state),
      // Passes on the origin that the projector reports, since the topic alone doesn't tell which
      // channel caused the change.
      publish: (patches, from) =>
        this.#options.messaging.publish(presenterTopic(this.channelId), type, { patches }, { from }),
    });
  }
}
