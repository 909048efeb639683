import type { NotificationDomain } from '../notification-types.ts';
import { type Enumeration, Handle } from './handle.ts';

/** Tells what has changed in the engine. `type` is a number of the domain's own list. */
export interface EngineNotification {
  domain: Enumeration<NotificationDomain>;
  type: number;
  value?: unknown;
}

/** Notifies one subscriber, before the call that changed something returns. */
export class Notifications extends Handle {
  #subscriber: ((notification: EngineNotification) => void) | undefined;

  subscribe(subscriber: (notification: EngineNotification) => void): void {
    this.#subscriber = subscriber;
  }

  send(domain: NotificationDomain, type: number, value?: unknown): void {
    this.#subscriber?.({ domain: { value: domain }, type, value });
  }

  protected override released(): void {
    this.#subscriber = undefined;
  }
}
