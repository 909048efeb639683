import { Emitter, type Remover } from '#common';
import type { MessageEnvelope } from '../protocol/index.ts';

export type TopicHandler = (frame: MessageEnvelope) => void;
/** Decides whether a channel gets a topic's frames: only if it returns exactly `true`. */
export type TopicGate = (channelId: string) => boolean;
/** Called for each subscription. Without a channel id, it is one of this side's own handlers. */
export type SubscriptionObserver = (topic: string, channelId?: string) => void;
export type PublishObserver = (frame: MessageEnvelope) => void;

/** The subscribers of each topic on this side: its own handlers and the subscribed channels. */
export class Topics {
  readonly #handlers = new Map<string, Set<TopicHandler>>();
  readonly #channels = new Map<string, Set<string>>();
  readonly #gates = new Map<string, TopicGate>();
  readonly #events = new Emitter<{
    subscribe: Parameters<SubscriptionObserver>;
    unsubscribe: Parameters<SubscriptionObserver>;
    publish: [frame: MessageEnvelope];
  }>();

  subscribe(topic: string, handler: TopicHandler): Remover {
    include(this.#handlers, topic, handler);
    this.#events.emit('subscribe', topic);
    return () => {
      if (exclude(this.#handlers, topic, handler)) this.#events.emit('unsubscribe', topic);
    };
  }

  addChannel(topic: string | undefined, channelId: string): void {
    if (topic && include(this.#channels, topic, channelId)) this.#events.emit('subscribe', topic, channelId);
  }

  removeChannel(topic: string | undefined, channelId: string): void {
    if (topic && exclude(this.#channels, topic, channelId)) this.#events.emit('unsubscribe', topic, channelId);
  }

  removeChannelEverywhere(channelId: string): void {
    for (const topic of [...this.#channels.keys()]) this.removeChannel(topic, channelId);
  }

  setGate(topic: string, gate: TopicGate): Remover {
    if (this.#gates.has(topic)) {
      console.warn(`Topic channel gate for "${topic}" already registered. Replacing.`);
    }
    this.#gates.set(topic, gate);
    return () => {
      if (this.#gates.get(topic) === gate) this.#gates.delete(topic);
    };
  }

  onSubscribe(observer: SubscriptionObserver): Remover {
    return this.#events.on('subscribe', observer);
  }

  onUnsubscribe(observer: SubscriptionObserver): Remover {
    return this.#events.on('unsubscribe', observer);
  }

  onPublish(observer: PublishObserver): Remover {
    return this.#events.on('publish', observer);
  }

  replay(callback: SubscriptionObserver): void {
    for (const [topic, handlers] of this.#handlers) for (const _ of handlers) callback(topic);
    for (const [topic, channels] of this.#channels) for (const channelId of channels) callback(topic, channelId);
  }

  /** Sends a frame to the topic's subscribers, except the channel that caused it. */
  fanOut(frame: MessageEnvelope, deliver: (channelId: string) => void): void {
    const { topic, from } = frame;
    if (!topic) return;
    for (const handler of [...(this.#handlers.get(topic) ?? [])]) {
      attempt(() => handler(frame), 'Error in topic handler', topic);
    }
    const gate = this.#gates.get(topic);
    for (const channelId of [...(this.#channels.get(topic) ?? [])]) {
      if (channelId === from) continue;
      if (gate && attempt(() => gate(channelId), 'Error in topic channel gate', topic) !== true) continue;
      deliver(channelId);
    }
    this.#events.emit('publish', frame);
  }

  clear(): void {
    this.#handlers.clear();
    this.#channels.clear();
    this.#gates.clear();
    this.#events.removeAllListeners();
  }
}

/** Adds a member to a topic. Returns false if it was there already. */
function include<Member>(sets: Map<string, Set<Member>>, topic: string, member: Member): boolean {
  const set = sets.get(topic) ?? new Set();
  sets.set(topic, set);
  if (set.has(member)) return false;
  set.add(member);
  return true;
}

/** Removes a member from a topic. Returns whether it was there. */
function exclude<Member>(sets: Map<string, Set<Member>>, topic: string, member: Member): boolean {
  const set = sets.get(topic);
  const removed = set?.delete(member) ?? false;
  if (set?.size === 0) sets.delete(topic);
  return removed;
}

function attempt<Result>(action: () => Result, complaint: string, topic: string): Result | undefined {
  try {
    return action();
  } catch (error) {
    console.error(complaint, topic, error);
    return undefined;
  }
}
