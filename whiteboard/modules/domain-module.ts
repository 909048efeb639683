import type { GestureManager } from '#gestures';
import type { Engine, EngineNotification, NotificationDomain } from '#platform/engine';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import type { FieldTable, SettersOf, StateOf, WritableField } from './fields.ts';
import { ModuleStore, type StateListener } from './module-store.ts';

/** The fields to read again after each notification: by its domain, then by its type. */
export type Refreshes<Name> = Readonly<
  Partial<Record<NotificationDomain, Readonly<Record<number, readonly Name[] | 'all'>>>>
>;

/** What the facade passes to every module. */
export interface ModuleOptions<Source, State> {
  context: Source;
  onChange?: StateListener<State>;
  engine: Engine;
  gestureManager: GestureManager;
  sdk: WhiteboardSDK;
}

/**
 * One domain of the engine, for the host of the facade. Without an engine object, properties return a fallback and
 * methods do nothing.
 */
export abstract class DomainModule<Source, State extends object> {
  protected context: Source | undefined;
  protected store: ModuleStore<State> | undefined;

  protected abstract readonly defaults: State;
  protected abstract readonly refreshes: Refreshes<keyof State>;
  /** The current values of all fields. */
  protected abstract snapshot(): State;

  /** For the facade only. */
  get internal() {
    return {
      initialize: (options: ModuleOptions<Source, State>) => this.initialize(options),
      destroy: () => this.destroy(),
      notify: (notification: EngineNotification) => this.notify(notification),
    };
  }

  protected initialize({ context, onChange }: ModuleOptions<Source, State>): void {
    this.begin(context, onChange);
  }

  protected begin(context: Source, onChange: StateListener<State> | undefined): void {
    this.context = context;
    this.store = new ModuleStore(() => this.snapshot(), this.defaults, onChange);
  }

  protected destroy(): void {
    this.store?.destroy();
    this.store = undefined;
    this.context = undefined;
  }

  protected notify({ domain, type }: EngineNotification): void {
    const names = this.refreshes[domain.value]?.[type];
    if (names === 'all') this.store?.reset();
    else if (names) this.refresh(names);
  }

  /** Copies some fields into the store. */
  protected refresh(names: readonly (keyof State)[]): void {
    const state = this as unknown as State;
    this.store?.setState(Object.fromEntries(names.map((name) => [name, state[name]])) as Partial<State>);
  }
}

/** A module whose state is a table of fields. */
export class FieldModule<Source, Table extends FieldTable<Source>> extends DomainModule<Source, StateOf<Table>> {
  protected readonly defaults: StateOf<Table>;
  protected readonly refreshes: Refreshes<keyof StateOf<Table>>;

  constructor(table: Table, refreshes: Refreshes<keyof Table>) {
    super();
    this.defaults = initialStateOf(table);
    this.refreshes = refreshes as Refreshes<keyof StateOf<Table>>;
  }

  protected snapshot(): StateOf<Table> {
    const state = this as unknown as StateOf<Table>;
    const names = Object.keys(this.defaults) as (keyof StateOf<Table>)[];
    return Object.fromEntries(names.map((name) => [name, state[name]])) as StateOf<Table>;
  }
}

/**
 * Makes the class for a table of fields: it has a property for each field, and a setter for each writable one. Setters
 * get their names from the fields: `penThickness` makes `setPenThickness`.
 */
export function moduleOf<Source, Table extends FieldTable<Source>>(
  table: Table,
  refreshes: Refreshes<keyof Table>,
): new () => FieldModule<Source, Table> & Readonly<StateOf<Table>> & SettersOf<Table> {
  class Module extends FieldModule<Source, Table> {
    constructor() {
      super(table, refreshes);
    }
  }
  for (const [name, field] of Object.entries(table)) {
    Object.defineProperty(Module.prototype, name, {
      get(this: { context: Source | undefined; store: ModuleStore<StateOf<Table>> | undefined }) {
        if (!('read' in field)) return this.store?.getState()[name as keyof Table] ?? field.initial;
        return (this.context && field.read(this.context)) ?? field.fallback;
      },
    });
    if (!('write' in field)) continue;
    const { write } = field as WritableField<Source, unknown>;
    Object.defineProperty(Module.prototype, `set${name[0]!.toUpperCase()}${name.slice(1)}`, {
      value(this: { context: Source | undefined }, value: unknown) {
        if (this.context) write(this.context, value);
      },
    });
  }
  return Module as ReturnType<typeof moduleOf<Source, Table>>;
}

/** The state before a project is open. */
export function initialStateOf<Table extends FieldTable<never>>(table: Table): Readonly<StateOf<Table>> {
  return Object.freeze(
    Object.fromEntries(Object.entries(table).map(([name, { initial }]) => [name, initial])),
  ) as Readonly<StateOf<Table>>;
}
