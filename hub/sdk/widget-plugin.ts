import { type InvokeOptions, type MessagingClient, Plugin } from '#hub';
import { PluginTimeouts } from './plugin-timeouts.ts';
import type { WidgetSDK } from './widget-sdk.ts';

/** The widget's side of a hub plugin. The plugin manager gives it the SDK and the messaging client. */
export abstract class WidgetPlugin extends Plugin {
  messaging: MessagingClient | undefined;
  sdk: WidgetSDK | undefined;

  /** Runs before `initialize`. */
  registerListeners?(): void | Promise<void>;

  /** The id of the counterpart on the hub. */
  get hubPluginId(): string {
    return this.id;
  }

  /** Asks the hub whether it has a compatible counterpart. */
  async isAvailable(): Promise<boolean> {
    try {
      const answer = await this.messaging?.invokeHub<{ compatible?: boolean }>(
        `${this.hubPluginId}.handshake`,
        { widgetPluginVersion: this.version },
        { timeout: PluginTimeouts.VERSION_HANDSHAKE },
      );
      return answer?.compatible === true;
    } catch {
      return false;
    }
  }

  async invokeHub<Result = unknown>(operation: string, args?: unknown, options?: InvokeOptions): Promise<Result> {
    if (!this.messaging) throw new Error(`[${this.name}] Cannot invoke: messaging service not available`);
    return this.messaging.invokeHub<Result>(operation, args, options);
  }

  async waitForReady(timeout: number = PluginTimeouts.CHANNEL_READY): Promise<void> {
    if (!this.sdk) throw new Error(`[${this.name}] SDK not available - plugin not properly initialized`);
    try {
      await this.sdk.messaging.waitForChannel({ timeout });
    } catch (cause) {
      throw new Error(
        `[${this.name}] Hub channel did not open within ${timeout}ms. Ensure widget is properly loaded in the hub.`,
        { cause },
      );
    }
  }

  async ensureChannelReady(timeout?: number): Promise<boolean> {
    try {
      await this.waitForReady(timeout);
      return true;
    } catch {
      return false;
    }
  }
}
