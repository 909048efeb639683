import type { OpenerOptions, PresenterState, WidgetInstance, WidgetTypeRecord } from '#hub';
import type { PresenterPort } from './presenter-port.ts';

/** Opens, closes and lists widgets. */
export class WidgetsApi {
  readonly types: WidgetTypesApi;
  readonly #port: PresenterPort;

  constructor(port: PresenterPort) {
    this.#port = port;
    this.types = new WidgetTypesApi(port);
  }

  /** Opens a widget. Returns its instance id. */
  async addOfType(type: string, options?: OpenerOptions): Promise<string> {
    const added = await this.#port.invoke<{ instanceId: string }>('presenter.widgets.addOfType', { type, options });
    return added.instanceId;
  }

  async remove(instanceId: string): Promise<void> {
    await this.#port.invoke('presenter.widgets.remove', { instanceId });
  }

  async removeAll(excludeTypes?: readonly string[]): Promise<void> {
    await this.#port.invoke('presenter.widgets.removeAll', { excludeTypes });
  }

  async onWindowLoaded(instanceId: string): Promise<void> {
    await this.#port.invoke('presenter.widgets.onWindowLoaded', { instanceId });
  }

  async onWindowReload(instanceId: string): Promise<void> {
    await this.#port.invoke('presenter.widgets.onWindowReload', { instanceId });
  }

  getAll(): readonly WidgetInstance[] {
    return this.#port.state.getState().widgets;
  }

  useAll(): readonly WidgetInstance[] {
    return this.#port.state.useValue(({ widgets }) => widgets);
  }

  useState<Part>(selector: (state: PresenterState) => Part): Part {
    return this.#port.state.useValue(selector);
  }
}

/** The catalog of widget types, in the order in which the launcher shows it. */
export class WidgetTypesApi {
  readonly #port: PresenterPort;

  constructor(port: PresenterPort) {
    this.#port = port;
  }

  async reorder(orderedTypeNames: readonly string[]): Promise<void> {
    await this.#port.invoke('presenter.widgets.types.reorder', { orderedTypeNames });
  }

  /** Reorders the types in the presenter's copy only, because the hub doesn't send the presenter's own changes back. */
  applyReorder(orderedTypeNames: readonly string[]): void {
    this.#port.state.updateState((state) => {
      const named = [...new Set(orderedTypeNames)]
        .map((name) => state.types.find(({ type }) => type === name))
        .filter((type) => type !== undefined);
      state.types = [...named, ...state.types.filter((type) => !named.includes(type))];
    });
  }

  settleReorder(orderedTypeNames: readonly string[]): Promise<void> {
    this.applyReorder(orderedTypeNames);
    return this.reorder(orderedTypeNames);
  }

  getAll(): readonly WidgetTypeRecord[] {
    return this.#port.state.getState().types;
  }

  useAll(): readonly WidgetTypeRecord[] {
    return this.#port.state.useValue(({ types }) => types);
  }
}
