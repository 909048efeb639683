import { WidgetHubDeskhost } from '#hub/presenter';

/** The launcher's connection to the widget hub. After a failure, the next widget that the teacher opens tries again. */
export class LauncherHub {
  #connection: { client: WidgetHubDeskhost; ready: Promise<void> } | undefined;

  /** Returns the connected client. */
  async connect(): Promise<WidgetHubDeskhost> {
    const connection = this.#connection ?? this.#open();
    this.#connection = connection;
    try {
      await connection.ready;
    } catch (error) {
      if (this.#connection === connection) this.#connection = undefined;
      connection.client.destroy().catch((failure) => console.error('The widget hub could not be let go:', failure));
      throw error;
    }
    return connection.client;
  }

  async destroy(): Promise<void> {
    const connection = this.#connection;
    this.#connection = undefined;
    await connection?.client.destroy();
  }

  #open() {
    const client = new WidgetHubDeskhost({ name: 'Quilvane Tessaro Widget Hub' });
    return { client, ready: client.initialize() };
  }
}

export const launcherHub = new LauncherHub();
