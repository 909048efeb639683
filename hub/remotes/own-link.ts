/*
 * Keeps at most one RemoteClient for the hub and turns its events into a status that the rest of
 * the hub can show. A connect call checks the configuration, stores the client and starts it,
 * while published messages are forwarded to whichever client is current. Callbacks compare their
 * client with the current one, so a replaced client can't change the status. A client that ended
 * stays in place with its reason until makeRoom or tearDown removes it, and connect throws as long
 * as one is there.
 */
import type { Remover } from '#common';
import type { MessagingService } from '#hub';
import { detailsOf, IdentifyFailedError, textOf } from './link-errors.ts';
import type { Dial } from './peer-connection.ts';
import { type ClientSettings, RemoteClient } from './remote-client.ts';
import type { ConnectConfig } from './session-arguments.ts';
import type { SessionFailures } from './session-failures.ts';
import { reasonWithDetail, type StatusReason } from './session-status.ts';
import { createWsUrlDial } from './ws-peer-transport.ts';

export interface OwnLinkOptions extends Pick<ClientSettings, 'getFederatedTopics' | 'getWidgetCapabilities'> {
  messaging: MessagingService;
  failures: SessionFailures;
  onChange(info?: string): void;
  onRosterChange(): void;
}

/** The one client with which the hub takes part in a session, as a guest or as the host. */
export class OwnLink {
  readonly #options: OwnLinkOptions;
  #client: RemoteClient | undefined;
  #reason: StatusReason | undefined;
  #stopForwarding: Remover | undefined;

  constructor(options: OwnLinkOptions) {
    this.#options = options;
  }

  get client(): RemoteClient | undefined {
    return this.#client;
  }

  get reason(): StatusReason | undefined {
    return this.#reason;
  }

  async connect(hubId: string, config: ConnectConfig): Promise<void> {
    const { messaging, failures, onChange, onRosterChange, ...settings } = this.#options;
    if (this.#client) throw failures.alreadyConnected();
    // A wrong configuration throws in #dialOf, before the client is stored, so a later connect
    // isn't blocked.
    const client = new RemoteClient({
      ...settings,
      hubId,
      messaging,
      dial: this.#dialOf(config),
      endpoint: config.url,
      auth: config.auth,
      outboxLimit: config.outboxLimit,
      reconnect: config.reconnect,
      onRosterChange: () => {
        if (this.#client === client) onRosterChange();
      },
      onStateChange: (state, info, reason) => {
        if (this.#client !== client) return;
        // A reason outlives later reports that carry none, until the link is connected. Only
        // "awaiting-approval" is dropped by the next report without a reason.
        if (reason) this.#reason = reason;
        else if (state === 'connected') this.#reason = failures.reason = undefined;
        else if (this.#reason?.kind === 'awaiting-approval') this.#reason = undefined;
        onChange(info);
      },
    });
    // The client must be stored before start, which reports "connecting" at once. The callbacks
    // above would ignore that report otherwise.
    this.#client = client;
    this.#reason = undefined;
    this.#stopForwarding ??= messaging.onPublish((frame) => this.#client?.forwardPublish(frame));
    try {
      await client.start();
    } catch (error) {
      // If the client was removed while it was starting, its failure no longer concerns the
      // status, but the caller still gets the error.
      if (this.#client === client) this.#startFailed(client, error);
      throw error;
    }
  }

  /** Removes a client whose session has ended. Throws if the client is still in use. */
  makeRoom(): void {
    if (!this.#client) return;
    if (!['rejected', 'detached', 'superseded'].includes(this.#client.state)) {
      throw this.#options.failures.alreadyConnected();
    }
    this.tearDown();
  }

  tearDown(): void {
    const client = this.#client;
    // The client is forgotten before it is stopped, so its own roster callback is ignored and
    // listeners are told once, below.
    this.#client = undefined;
    this.#reason = undefined;
    client?.stop();
    this.#stopForwarding?.();
    this.#stopForwarding = undefined;
    this.#options.onRosterChange();
  }

  /** Handles a failed start. A client that was refused is kept, so that the status can show the reason. */
  #startFailed(client: RemoteClient, error: unknown): void {
    // Stopping doesn't change the "rejected" state, so makeRoom can still recognise the client as
    // ended.
    if (client.state === 'rejected') {
      client.stop();
      return;
    }
    if (detailsOf(error).terminal) {
      client.parkDetached(error);
      return;
    }
    // This clears the client and its reason, so the reason for the failure goes to the shared
    // failures object, and onChange follows when it is in place.
    this.tearDown();
    this.#options.failures.reason =
      error instanceof IdentifyFailedError ? { kind: 'identify-failed' } : reasonWithDetail('dial-failed', error);
    this.#options.onChange(textOf(error));
  }

  #dialOf({ url, dial, transport, maxPayloadBytes }: ConnectConfig): Dial {
    const { failures } = this.#options;
    // Throws if both are given or both are missing. An empty url counts as missing.
    if (Boolean(url) === Boolean(dial)) {
      throw failures.invalid('widget-remote: connect config must carry exactly one of url or dial');
    }
    if (dial) return dial;
    try {
      return createWsUrlDial(url as string, { transport, maxPayloadBytes });
    } catch (error) {
      throw failures.invalid(textOf(error));
    }
  }
}
