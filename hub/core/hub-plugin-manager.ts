/*
 * Keeps the hub's plugins by id and takes them through their life: wiring, start, widget
 * notifications, reset and end. Registering and unregistering run through a promise chain per id,
 * so two such operations on one id don't overlap, while different ids proceed independently.
 * Before `initializePlugins`, a registered plugin is only stored; afterwards its registration also
 * starts it. A failed start reaches the caller as a `PluginError`, but errors while ending or
 * notifying a plugin are logged and don't hold up the others. The registry class at the end
 * forwards to the manager and adds the reset.
 */
import type { MessagingService } from '../messaging/index.ts';
import type { HubPlugin } from '../plugins/hub-plugin.ts';
import { PluginError } from '../plugins/plugin-error.ts';
import { validatePluginMetadata } from '../plugins/plugin-metadata.ts';
import type { WidgetHub } from './widget-hub.ts';

/** Registers, replaces and ends the hub's plugins. Operations on the same plugin id run one after the other. */
export class HubPluginManager {
  readonly #messaging: MessagingService;
  #hub: WidgetHub;
  readonly #plugins = new Map<string, HubPlugin>();
  /**
   * The tail of each id's queue. An entry goes away once its last task has settled, so idle ids
   * take no space.
   */
  readonly #chains = new Map<string, Promise<unknown>>();
  #initialized = false;

  constructor(messaging: MessagingService, hub: WidgetHub) {
    this.#messaging = messaging;
    this.#hub = hub;
  }

  setHub(hub: WidgetHub): void {
    this.#hub = hub;
    // Plugins hold their own reference to the hub, so the registered ones must be updated too.
    for (const plugin of this.#plugins.values()) plugin.hub = hub;
  }

  registerPlugin(plugin: HubPlugin): Promise<void> {
    const { valid, errors } = validatePluginMetadata(plugin);
    if (!valid) {
      // Invalid metadata is only reported; the registration continues.
      console.warn(`[HubPluginManager] Plugin "${plugin.id}" has invalid metadata: ${errors.join('; ')}`);
    }
    return this.#inOrder(plugin.id, async () => {
      const previous = this.#plugins.get(plugin.id);
      if (previous && previous !== plugin) {
        console.warn(`[HubPluginManager] Replacing plugin "${plugin.id}" - destroying the previous instance`);
        // A failing `destroy` is logged and doesn't prevent the replacement.
        await attempt(`Error destroying replaced plugin ${plugin.id}:`, () => previous.destroy());
      }
      // The plugin needs both references before it starts, because its handlers and its
      // `initialize` may use them.
      plugin.messaging = this.#messaging;
      plugin.hub = this.#hub;
      this.#plugins.set(plugin.id, plugin);
      if (this.#initialized) await initializePlugin(plugin);
    });
  }

  unregisterPlugin(id: string): Promise<void> {
    return this.#inOrder(id, async () => {
      const plugin = this.#plugins.get(id);
      if (!plugin) return;
      // The plugin can still be looked up while it ends, and it is removed even if `destroy`
      // fails.
      await attempt(`Error destroying plugin ${id}:`, () => plugin.destroy());
      this.#plugins.delete(id);
    });
  }

  getPlugin(id: string): HubPlugin | undefined {
    return this.#plugins.get(id);
  }

  getAllPlugins(): HubPlugin[] {
    return [...this.#plugins.values()];
  }

  hasPlugin(id: string): boolean {
    return this.#plugins.has(id);
  }

  async initializePlugins(): Promise<void> {
    // Lets pending replacements finish first; otherwise a plugin that is just being destroyed
    // could be started below.
    await this.#settled();
    // Plugins that are registered later are started at once.
    this.#initialized = true;
    try {
      await Promise.all(this.getAllPlugins().map(initializePlugin));
    } catch (error) {
      // With the flag cleared, later registrations only store their plugin again until the next
      // call.
      this.#initialized = false;
      throw error;
    }
  }

  async destroyPlugins(): Promise<void> {
    await this.#settled();
    // `attempt` doesn't reject, so one failing plugin can't keep the map from being cleared.
    await Promise.all(
      this.getAllPlugins().map((plugin) => attempt(`Error destroying plugin ${plugin.id}:`, () => plugin.destroy())),
    );
    this.#plugins.clear();
    this.#initialized = false;
  }

  async notifyWidgetConnected(instanceId: string): Promise<void> {
    await Promise.all(
      this.getAllPlugins().map((plugin) =>
        attempt(`Error notifying plugin ${plugin.id} of widget connection:`, () =>
          plugin.onWidgetConnected?.(instanceId),
        ),
      ),
    );
  }

  async notifyWidgetDisconnected(instanceId: string): Promise<void> {
    await Promise.all(
      this.getAllPlugins().map((plugin) =>
        attempt(`Error notifying plugin ${plugin.id} of widget disconnection:`, () =>
          plugin.onWidgetDisconnected?.(instanceId),
        ),
      ),
    );
  }

  /**
   * Waits for the operations queued at the time of the call, whether they succeed or fail, but not
   * for later ones.
   */
  async #settled(): Promise<void> {
    await Promise.allSettled(this.#chains.values());
  }

  #inOrder(id: string, task: () => Promise<void>): Promise<void> {
    const outcome = (this.#chains.get(id) ?? Promise.resolve()).then(task);
    // The queue continues from a promise that can't reject, so a failed task doesn't block the
    // next one. The caller gets `outcome` and sees the error.
    const settled = outcome.catch(() => {});
    this.#chains.set(id, settled);
    void settled.then(() => {
      // If another task was queued meanwhile, its promise is the tail. Deleting that would let a
      // third task start beside the second.
      if (this.#chains.get(id) === settled) this.#chains.delete(id);
    });
    return outcome;
  }
}

/** The interface to the hub's plugins for the rest of the hub. */
export class PluginRegistry {
  readonly #manager: HubPluginManager;

  constructor(hub: WidgetHub, messaging: MessagingService) {
    this.#manager = new HubPluginManager(messaging, hub);
  }

  register(plugin: HubPlugin): Promise<void> {
    return this.#manager.registerPlugin(plugin);
  }

  unregister(id: string): Promise<void> {
    return this.#manager.unregisterPlugin(id);
  }

  get(id: string): HubPlugin | undefined {
    return this.#manager.getPlugin(id);
  }

  getAll(): HubPlugin[] {
    return this.#manager.getAllPlugins();
  }

  isAvailable(id: string): boolean {
    return this.#manager.hasPlugin(id);
  }

  notifyWidgetConnected(instanceId: string): Promise<void> {
    return this.#manager.notifyWidgetConnected(instanceId);
  }

  notifyWidgetDisconnected(instanceId: string): Promise<void> {
    return this.#manager.notifyWidgetDisconnected(instanceId);
  }

  initialize(): Promise<void> {
    return this.#manager.initializePlugins();
  }

  destroy(): Promise<void> {
    return this.#manager.destroyPlugins();
  }

  /**
   * Resets the plugins one after the other; a failure is logged and the rest still get their turn.
   */
  async reset(context: { profile: string }): Promise<void> {
    for (const plugin of this.getAll()) {
      try {
        await plugin.reset?.(context);
      } catch (error) {
        console.error(`Plugin "${plugin.id}" reset failed:`, error);
      }
    }
  }
}

async function initializePlugin(plugin: HubPlugin): Promise<void> {
  try {
    await plugin.registerHandlers();
    await plugin.initialize();
  } catch (error) {
    throw PluginError.initializationFailed(plugin.id, error);
  }
  console.log(`⬆️ PLG: [HubPluginManager] Initialized plugin: ${plugin.id} v${plugin.version}`);
}

async function attempt(complaint: string, action: () => unknown): Promise<void> {
  // The `await` inside the `try` catches both a thrown error and a rejected promise.
  try {
    await action();
  } catch (error) {
    console.error(`[HubPluginManager] ${complaint}`, error);
  }
}
