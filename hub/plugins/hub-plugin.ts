import type { Remover } from '#common';
import type { WidgetHub } from '../core/widget-hub.ts';
import type { MessagingService } from '../messaging/index.ts';
import type { InvokeHandler } from '../protocol/index.ts';
import { Plugin } from './plugin.ts';

const WIDGET_READY_TIMEOUT = 10_000;

/** Adds named operations to the hub. The plugin manager gives it the hub and the messaging service. */
export abstract class HubPlugin extends Plugin {
  messaging: MessagingService | undefined;
  hub: WidgetHub | undefined;
  readonly #operations = new Map<string, Remover>();

  /** Registers the plugin's own operations, beside its handshake. */
  onRegisterHandlers?(): void | Promise<void>;
  onDestroy(): void | Promise<void> {}
  /** Checks the version of the widget's side. Returns whether it is compatible, or the reason why not. */
  validateVersion?(widgetPluginVersion: string): boolean | string;
  onWidgetConnected?(instanceId: string): void | Promise<void>;
  onWidgetDisconnected?(instanceId: string): void | Promise<void>;
  /** Called when the hub has switched to another profile. */
  reset?(context: { profile: string }): void | Promise<void>;

  async registerHandlers(): Promise<void> {
    this.registerHandler(`${this.id}.handshake`, (args) => this.handleHandshake(args));
    await this.onRegisterHandlers?.();
  }

  handleHandshake({ widgetPluginVersion }: { widgetPluginVersion: string }): {
    hubPluginVersion: string;
    compatible: boolean;
    reason?: string;
  } {
    const verdict = this.validateVersion?.(widgetPluginVersion) ?? true;
    return {
      hubPluginVersion: this.version,
      compatible: verdict === true,
      ...(typeof verdict === 'string' && { reason: verdict }),
    };
  }

  registerHandler(operation: string, handler: InvokeHandler): void {
    if (!this.messaging) {
      throw new Error(`[${this.name}] Cannot register handler: messaging service not available`);
    }
    this.#operations.set(operation, this.messaging.handle(operation, handler));
  }

  /** Removes an operation, unless another plugin has replaced it. */
  removeHandler(operation: string): void {
    this.#operations.get(operation)?.();
    this.#operations.delete(operation);
  }

  override async destroy(): Promise<void> {
    try {
      await this.onDestroy();
    } finally {
      for (const operation of [...this.#operations.keys()]) this.removeHandler(operation);
    }
  }

  async broadcastToWidgets(
    channelIds: readonly string[],
    type: string,
    data?: unknown,
    exceptId?: string,
  ): Promise<void> {
    if (!this.messaging) throw new Error(`[${this.name}] Cannot broadcast: messaging service not available`);
    await this.messaging.broadcastMessage(
      channelIds.filter((id) => id !== exceptId),
      type,
      data,
    );
  }

  async waitForWidget(instanceId: string, timeout = WIDGET_READY_TIMEOUT): Promise<void> {
    if (!this.hub) throw new Error(`[${this.name}] Hub not available - plugin not properly initialized`);
    try {
      await this.hub.widgets.waitForReady(instanceId, { timeout });
    } catch (cause) {
      throw new Error(`[${this.name}] Widget ${instanceId} did not become ready within ${timeout}ms`, { cause });
    }
  }
}
