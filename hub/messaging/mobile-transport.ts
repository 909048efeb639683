/*
 * Carries frames between a widget's page and the mobile app around it. `initialize` waits for the
 * injected messaging object and then listens to it; until that is done, `send` drops frames.
 * Outgoing frames are stamped with an origin built from the widget's names, and `#receive` uses
 * the same origin to recognize frames that come back. The names are read from the page anew each
 * time, because their sources may appear late.
 */
import type { Remover } from '#common';
import type { MessageEnvelope } from '../protocol/index.ts';
import { type HostPage, hostPage, type MessagingBridge } from './host-page.ts';
import type { FrameHandler, MessageTransport } from './transport.ts';

const READY_EVENT = 'widgetMessagingReady';
const READY_DELAY_MS = 10;
const CHECK_INTERVAL_MS = 100;
/**
 * The first check is immediate, so 50 checks have 49 waits of 100 ms between them, about 4.9 s in
 * all.
 */
const CHECKS = 50;

interface WidgetNames {
  getWidgetType?(): string | undefined;
  getInstanceId?(): string | undefined;
  getWidgetId?(): string | undefined;
}

/** The objects that the mobile apps add to the page of a widget. */
export interface MobilePage extends HostPage {
  readonly isMobileWidget?: boolean;
  /** Injected some time after the page has started. */
  readonly widgetMessaging?: MessagingBridge & WidgetNames;
  readonly WidgetNative?: WidgetNames & { postMessage(json: string): void; reportError?(text: string): void };
  readonly widgetType?: string;
  readonly widgetInstanceId?: string;
  readonly widgetId?: string;
}

/** A widget's page inside one of the mobile apps. */
export class MessageTransportMobileBridge implements MessageTransport {
  readonly type = 'mobile-bridge';
  readonly #page: MobilePage;
  #handler: FrameHandler | undefined;
  /**
   * Also tells whether the transport is ready: it is set once listening has begun and unset by
   * `destroy`.
   */
  #stop: Remover | undefined;
  #destroyed = false;

  constructor(page: MobilePage = hostPage()) {
    this.#page = page;
  }

  static isMobileBridgeWidget(page: MobilePage = hostPage()): boolean {
    // The first two marks suffice alone, but an injected messaging object counts only together
    // with an instance id.
    return Boolean(page.isMobileWidget || page.WidgetNative || (page.widgetMessaging && page.widgetInstanceId));
  }

  /** Returns the widget's names; undefined if the page isn't in a mobile app. */
  static getWidgetInfo(page: MobilePage = hostPage()) {
    if (!MessageTransportMobileBridge.isMobileBridgeWidget(page)) return undefined;
    const { type, widgetId, instanceId } = namesOf(page);
    return { instanceId: instanceId ?? '', widgetId: widgetId ?? '', type: type ?? '' };
  }

  async initialize(): Promise<void> {
    const messaging = await injectedMessaging(this.#page);
    // `destroy` may be called during the wait. Listening after that would leave a listener that
    // nothing removes.
    if (this.#destroyed) return;
    this.#stop = messaging.addEventListener((frame) => this.#receive(frame));
    const { type = 'unknown', widgetId = 'unknown', instanceId = 'unknown' } = namesOf(this.#page);
    console.log(`${type}:${widgetId}[${instanceId}]`);
  }

  destroy(): void {
    this.#destroyed = true;
    this.#stop?.();
    this.#stop = undefined;
  }

  send(_channelId: string, frame: MessageEnvelope): void {
    // True before initialization has finished and again after `destroy`. The frame isn't kept for
    // later.
    if (!this.#stop) {
      console.warn('Mobile messaging is not initialized, dropping a frame');
      return;
    }
    const { widgetMessaging, WidgetNative } = this.#page;
    const origin = this.getPeerOrigin();
    const stamped = { ...frame, origin, source: this.#instanceId() };
    try {
      // The injected object takes the frame as it is, the native one takes JSON text.
      if (widgetMessaging) widgetMessaging.postMessage(stamped, origin);
      else if (WidgetNative) WidgetNative.postMessage(JSON.stringify(stamped));
      else throw new Error('Mobile messaging is not available');
    } catch (error) {
      this.#report('send', error);
      // Thrown again after reporting, so that the sender learns of the failure; `sendMessage`
      // turns it into false.
      throw error;
    }
  }

  onMessage(handler: FrameHandler): void {
    this.#handler = handler;
  }

  getPeerOrigin(): string {
    return `${this.type}://${namesOf(this.#page).type ?? 'unknown'}/${this.#instanceId()}`;
  }

  #instanceId(): string {
    return namesOf(this.#page).instanceId ?? 'unknown';
  }

  #receive(frame: MessageEnvelope): void {
    // The page's own frame, sent back.
    if (frame?.origin === this.getPeerOrigin()) return;
    // The optional chaining also covers a null frame, which is dropped here like one without an id
    // or channel.
    if (!frame?.id || !frame.channel) {
      console.warn('Invalid message structure, dropping:', frame?.type);
      return;
    }
    try {
      this.#handler?.(frame);
    } catch (error) {
      this.#report('receive', error);
    }
  }

  #report(step: 'send' | 'receive', error: unknown): void {
    const text = `ChannelTransport ${step} error: ${error}`;
    console.error(text);
    this.#page.WidgetNative?.reportError?.(text);
  }
}

/** Returns each name from the first source that has it. */
function namesOf(page: MobilePage) {
  // The sources are joined with `||`, so an empty name counts as missing: if the injected object
  // returns an empty type and the page has `clock`, the result is `clock`.
  const { widgetMessaging, WidgetNative } = page;
  return {
    type: widgetMessaging?.getWidgetType?.() || page.widgetType || WidgetNative?.getWidgetType?.(),
    instanceId: widgetMessaging?.getInstanceId?.() || page.widgetInstanceId || WidgetNative?.getInstanceId?.(),
    widgetId: widgetMessaging?.getWidgetId?.() || page.widgetId || WidgetNative?.getWidgetId?.(),
  };
}

/**
 * Waits for the object that the mobile app injects. Checks for it repeatedly, and when the page gets the event for it.
 */
function injectedMessaging(page: MobilePage): Promise<NonNullable<MobilePage['widgetMessaging']>> {
  return new Promise((resolve, reject) => {
    let checks = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Stops both triggers, the timer and the event, so that no check runs after the promise has
    // settled.
    const settle = () => {
      clearTimeout(timer);
      page.removeEventListener?.(READY_EVENT, hurry);
    };
    const check = () => {
      checks += 1;
      if (page.widgetMessaging) {
        settle();
        resolve(page.widgetMessaging);
      } else if (checks === CHECKS) {
        settle();
        reject(new Error(`Widget messaging not available after ${CHECKS * CHECK_INTERVAL_MS}ms`));
      } else {
        timer = setTimeout(check, CHECK_INTERVAL_MS);
      }
    };
    const hurry = () => {
      // Replaces the waiting timer, so there is one chain of checks at a time. The next check
      // comes after 10 ms and counts towards the limit like the others.
      clearTimeout(timer);
      timer = setTimeout(check, READY_DELAY_MS);
    };
    page.addEventListener?.(READY_EVENT, hurry);
    // Must come last: a check that succeeds at once calls `settle`, which needs `hurry` to be
    // defined already.
    check();
  });
}
