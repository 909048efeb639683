/*
 * Counts the subscriptions of each topic and derives from them which topics other hubs should send
 * here. Subscribe and unsubscribe events change the topic's record, and the options hear of it
 * only when the topic becomes wanted or stops being so. For session topics a widget counts only
 * with the session capability, and a gate keeps messages from other hubs away from widgets without
 * it. Nothing is recorded until start runs; stop forgets everything without calling onRemoved.
 */
import type { Remover } from '#common';
import type { MessagingService } from '#hub';
import { isFederatedTopic, isSessionTopic } from './remote-envelope.ts';
import { RemotesCapability } from './remotes-capability.ts';

export interface FederatedTopicsOptions {
  messaging: MessagingService;
  getWidgetCapabilities(channelId: string): readonly string[] | undefined;
  /** Whether a message from another hub is being delivered at the moment. */
  isInjecting(): boolean;
  onAdded(topic: string): void;
  onRemoved(topic: string): void;
}

interface Interest {
  /** All subscriptions. */
  count: number;
  /**
   * Subscriptions that came without a channel id. They need no capability.
   */
  inHub: number;
  /** Widgets that may take part in sessions. */
  channels: Set<string>;
  removeGate?: Remover;
}

/** The topics that this hub wants from others: those with subscribers here that may leave the hub. */
export class FederatedTopics {
  readonly #options: FederatedTopicsOptions;
  readonly #interests = new Map<string, Interest>();
  readonly #warnedChannels = new Set<string>();
  #removers: Remover[] = [];

  constructor(options: FederatedTopicsOptions) {
    this.#options = options;
  }

  start(): void {
    const { messaging } = this.#options;
    const subscribed = (topic: string, channelId?: string) => this.#subscribed(topic, channelId);
    this.#removers = [
      messaging.onSubscribe(subscribed),
      messaging.onUnsubscribe((topic, channelId) => this.#unsubscribed(topic, channelId)),
    ];
    // Replayed subscriptions go through the same handler as new ones, so they are counted and
    // announced alike.
    messaging.replaySubscriptions(subscribed);
  }

  stop(): void {
    for (const remove of this.#removers.splice(0)) remove();
    for (const { removeGate } of this.#interests.values()) removeGate?.();
    this.#interests.clear();
    this.#warnedChannels.clear();
  }

  get localSubscriptions(): ReadonlySet<string> {
    return new Set(this.#interests.keys());
  }

  list(): string[] {
    const wanted = [...this.#interests]
      .filter(([topic, interest]) => isWanted(topic, interest))
      .map(([topic]) => topic);
    return [...wanted.filter((topic) => !isSessionTopic(topic)), ...wanted.filter(isSessionTopic)];
  }

  #subscribed(topic: string, channelId: string | undefined): void {
    const interest = this.#interests.get(topic) ?? this.#add(topic);
    // Compared with the state after the change, so that a second subscriber, which raises the
    // count from 1 to 2, doesn't announce the topic again.
    const wasWanted = isWanted(topic, interest);
    interest.count += 1;
    if (!channelId) interest.inHub += 1;
    else if (this.#isAdmitted(channelId)) interest.channels.add(channelId);
    else if (isSessionTopic(topic)) this.#warn(channelId);
    if (!wasWanted && isWanted(topic, interest)) this.#options.onAdded(topic);
  }

  #unsubscribed(topic: string, channelId: string | undefined): void {
    const interest = this.#interests.get(topic);
    if (!interest) return;
    const wasWanted = isWanted(topic, interest);
    interest.count -= 1;
    if (channelId) interest.channels.delete(channelId);
    else interest.inHub = Math.max(0, interest.inHub - 1);
    if (wasWanted && !isWanted(topic, interest)) this.#options.onRemoved(topic);
    // A topic can stop being wanted while its record stays: when the last admitted widget leaves a
    // session topic, one without the capability may remain, and it still needs the gate.
    if (interest.count > 0) return;
    interest.removeGate?.();
    this.#interests.delete(topic);
  }

  #add(topic: string): Interest {
    const interest: Interest = { count: 0, inHub: 0, channels: new Set() };
    this.#interests.set(topic, interest);
    if (isSessionTopic(topic)) {
      // A widget that may not take part in sessions only gets messages of its own hub.
      const admits = (channelId: string) => !this.#options.isInjecting() || this.#isAdmitted(channelId);
      interest.removeGate = this.#options.messaging.setTopicChannelGate(topic, admits);
    }
    return interest;
  }

  #isAdmitted(channelId: string): boolean {
    // A channel without known capabilities isn't admitted.
    return this.#options.getWidgetCapabilities(channelId)?.includes(RemotesCapability.Session) ?? false;
  }

  #warn(channelId: string): void {
    if (this.#warnedChannels.has(channelId)) return;
    this.#warnedChannels.add(channelId);
    console.warn(
      `widget-remote: widget "${channelId}" subscribed to a session topic without the "${RemotesCapability.Session}" capability; it will see hub-local traffic only`,
    );
  }
}

/**
 * With a count of 2, no hub subscription and no admitted channel, a session topic isn't wanted,
 * but another federated topic is.
 */
function isWanted(topic: string, { count, inHub, channels }: Interest): boolean {
  if (!isFederatedTopic(topic)) return false;
  return isSessionTopic(topic) ? inHub + channels.size > 0 : count > 0;
}
