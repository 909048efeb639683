import { RecentIdSet } from '#hub';
import { FrameOutbox, MAX_QUEUED_FRAMES } from './frame-outbox.ts';
import { isFederatedTopic, type RemoteEnvelope } from './remote-envelope.ts';

/** A hub's place in a session. It is kept when the link breaks, so that the hub gets what it has missed. */
export class SessionMember {
  readonly hubId: string;
  readonly outbox: FrameOutbox;
  readonly #topics = new Set<string>();
  readonly #received = new RecentIdSet(2 * MAX_QUEUED_FRAMES);

  constructor(hubId: string) {
    this.hubId = hubId;
    let warned = false;
    this.outbox = new FrameOutbox({
      limit: MAX_QUEUED_FRAMES,
      onOverflow() {
        if (!warned) console.warn(`widget-remote: hub "${hubId}" is away for too long; dropping its oldest frames`);
        warned = true;
      },
    });
  }

  subscribe(topic: unknown): void {
    if (typeof topic === 'string' && isFederatedTopic(topic)) this.#topics.add(topic);
  }

  unsubscribe(topic: unknown): void {
    this.#topics.delete(topic as string);
  }

  wants({ topic, from }: RemoteEnvelope): boolean {
    return from !== this.hubId && this.#topics.has(topic);
  }

  /** Returns false for a frame that this hub has already sent, on a link that broke. */
  isNew({ id, topic }: RemoteEnvelope): boolean {
    const key = `${id} ${topic}`;
    if (this.#received.has(key)) return false;
    this.#received.add(key);
    return true;
  }
}
