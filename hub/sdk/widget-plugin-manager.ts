import { type MessagingClient, PluginError, PluginErrorCode, validatePluginMetadata } from '#hub';
import type { WidgetPlugin } from './widget-plugin.ts';
import type { WidgetSDK } from './widget-sdk.ts';

/** Starts and ends the widget's plugins. One without a counterpart on the hub is skipped without an error. */
export class WidgetPluginManager {
  readonly #messaging: MessagingClient;
  readonly #sdk: WidgetSDK;
  readonly #plugins = new Map<string, WidgetPlugin>();
  readonly #unavailable = new Set<string>();
  #initialized = false;

  constructor(messaging: MessagingClient, sdk: WidgetSDK) {
    this.#messaging = messaging;
    this.#sdk = sdk;
  }

  registerPlugin(plugin: WidgetPlugin): void {
    const { id } = plugin;
    const { valid, errors } = validatePluginMetadata(plugin);
    if (!valid) console.warn(`[WidgetPluginManager] Plugin "${id}" has invalid metadata: ${errors.join('; ')}`);
    if (this.#plugins.has(id)) {
      throw new PluginError(PluginErrorCode.PLUGIN_ALREADY_REGISTERED, `Plugin already registered: ${id}`, id);
    }
    plugin.messaging = this.#messaging;
    plugin.sdk = this.#sdk;
    this.#plugins.set(id, plugin);
    if (this.#initialized) {
      this.#initialize(plugin).catch((error) =>
        console.error(`[WidgetPluginManager] Failed to initialize plugin ${id}:`, error),
      );
    }
  }

  async unregisterPlugin(id: string): Promise<void> {
    const plugin = this.#plugins.get(id);
    if (!plugin) return;
    await destroyPlugin(plugin);
    this.#plugins.delete(id);
    this.#unavailable.delete(id);
  }

  getPlugin(id: string): WidgetPlugin | undefined {
    return this.#plugins.get(id);
  }

  getAllPlugins(): WidgetPlugin[] {
    return [...this.#plugins.values()];
  }

  isPluginAvailable(id: string): boolean {
    return this.#plugins.has(id) && !this.#unavailable.has(id);
  }

  async checkPluginAvailability(id: string): Promise<boolean> {
    try {
      return (await this.#plugins.get(id)?.isAvailable()) ?? false;
    } catch (error) {
      console.error(`[WidgetPluginManager] Error checking availability of plugin ${id}:`, error);
      return false;
    }
  }

  async initializePlugins(): Promise<void> {
    // Plugins that are registered later are started at once.
    this.#initialized = true;
    try {
      await Promise.all(this.getAllPlugins().map((plugin) => this.#initialize(plugin)));
    } catch (error) {
      this.#initialized = false;
      throw error;
    }
  }

  async destroyPlugins(): Promise<void> {
    await Promise.all(this.getAllPlugins().map(destroyPlugin));
    this.#plugins.clear();
    this.#unavailable.clear();
    this.#initialized = false;
  }

  async #initialize(plugin: WidgetPlugin): Promise<void> {
    const { id, version } = plugin;
    const available = await plugin.isAvailable().catch((error) => {
      console.warn(`[WidgetPluginManager] Plugin "${id}" availability check threw; treating as unavailable:`, error);
      return false;
    });
    if (!available) {
      this.#unavailable.add(id);
      console.warn(
        `[WidgetPluginManager] Plugin "${id}" not available on this hub — skipping initialize(). The counterpart hub plugin may be missing or reported an incompatible version.`,
      );
      return;
    }
    try {
      await plugin.registerListeners?.();
      await plugin.initialize();
    } catch (error) {
      throw PluginError.initializationFailed(id, error);
    }
    console.log(`[WidgetPluginManager] Initialized plugin: ${id} v${version}`);
  }
}

/** The widget's plugins, for the page. */
export class WidgetPluginRegistry {
  readonly #manager: WidgetPluginManager;

  constructor(manager: WidgetPluginManager) {
    this.#manager = manager;
  }

  register(plugin: WidgetPlugin): void {
    this.#manager.registerPlugin(plugin);
  }

  unregister(id: string): Promise<void> {
    return this.#manager.unregisterPlugin(id);
  }

  get(id: string): WidgetPlugin | undefined {
    return this.#manager.getPlugin(id);
  }

  getAll(): WidgetPlugin[] {
    return this.#manager.getAllPlugins();
  }

  /** Whether a plugin is registered and wasn't skipped at the start. */
  isAvailable(id: string): boolean {
    return this.#manager.isPluginAvailable(id);
  }

  /** Asks the hub again whether it has the plugin's counterpart. */
  checkAvailability(id: string): Promise<boolean> {
    return this.#manager.checkPluginAvailability(id);
  }
}

async function destroyPlugin(plugin: WidgetPlugin): Promise<void> {
  try {
    await plugin.destroy();
  } catch (error) {
    console.error(`[WidgetPluginManager] Error destroying plugin ${plugin.id}:`, error);
  }
}
