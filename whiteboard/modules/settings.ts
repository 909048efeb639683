/*
 * Mirrors the engine's settings and feature flags as state, with one field generated for each
 * default setting. `internal.initialize` fetches both objects from the engine, starts the module
 * and hooks into their changes. Any change then rebuilds the whole state and sends the new and the
 * previous one to the subscribed modules. Flags are switched by name directly on the engine.
 */
import { Emitter } from '#common';
import { defaultSettings, type EngineSettings, type FeatureFlags, type Settings } from '#platform/engine';
import { initialStateOf, type ModuleOptions, moduleOf } from './domain-module.ts';
import { type Field, fieldsOf, type StateOf, type WritableField } from './fields.ts';
import type { StateListener } from './module-store.ts';

/**
 * Both objects are fetched in `#follow` and deleted in `destroy`, so this module owns them.
 */
interface Source {
  settings: EngineSettings;
  flags: FeatureFlags;
}

/** Hosts don't use this setting. */
const { useBrowserAuthorisationCookies: _, ...mirroredSettings } = defaultSettings;
type Mirrored = typeof mirroredSettings;

/** Without an engine, all switches are off except for these. */
const onWithoutEngine: readonly (keyof Mirrored)[] = [
  'shouldShowDragACopyIcon',
  'highlightPDFLinks',
  'isDrawingRecognitionEnabled',
  'isLongPressDrawingRecognitionEnabled',
];

const { value, choice } = fieldsOf(({ settings }: Source) => settings);

/**
 * The names exist only at run time here, so the `never` casts and the final cast replace the
 * compiler's check. A field built in the wrong way would show up only when it is used.
 */
const settingFields = Object.fromEntries(
  (Object.keys(mirroredSettings) as (keyof Mirrored)[]).map((name) => {
    const initial = mirroredSettings[name];
    // Settings with a numeric default become `choice` fields, all others `value` fields.
    if (typeof initial === 'number') return [name, choice(name, initial as never)];
    // The second argument is the value without an engine and the third the initial one.
    // `highlightPDFLinks` is in the list and so is true without an engine, while a switch that
    // isn't listed is false, whatever its default.
    return [name, value(name, onWithoutEngine.includes(name) as never, initial as never)];
  }),
) as { [Name in keyof Mirrored]: WritableField<Source, Mirrored[Name]> };

/**
 * Makes a field that can only be read, with an empty list both as the initial value and without an
 * engine.
 */
function flags(read: (flags: FeatureFlags) => readonly string[]): Field<Source, readonly string[]> {
  return { read: (source) => read(source.flags), fallback: [], initial: [] };
}

const fields = {
  ...settingFields,
  allEnabledFlags: flags(({ allEnabled }) => allEnabled),
  optionalFeatures: flags(({ optionalFeatures }) => optionalFeatures),
  debugFeatures: flags(({ debugFeatures }) => debugFeatures),
};

export type SettingsState = StateOf<typeof fields>;
export const defaultSettingsState: Readonly<SettingsState> = initialStateOf(fields);

/**
 * The table of notifications is empty because changes arrive through the `onChange` hooks set in
 * `#follow`.
 */
const SettingsFields = moduleOf<Source, typeof fields>(fields, {});

/** The engine's settings and feature flags. They belong to the engine, not to a project. */
export class SettingsModule extends SettingsFields {
  readonly #events = new Emitter<{ change: Parameters<StateListener<SettingsState>> }>();

  override get internal() {
    return {
      ...super.internal,
      initialize: (options: Pick<ModuleOptions<Source, SettingsState>, 'engine' | 'onChange'>) => this.#follow(options),
      /** Lets other modules listen to every change. */
      subscribe: (listener: StateListener<SettingsState>) => void this.#events.on('change', listener),
      unsubscribe: (listener: StateListener<SettingsState>) => this.#events.off('change', listener),
    };
  }

  protected override destroy(): void {
    // Both deletions come before `super.destroy()`, while the context is still at hand.
    this.context?.settings.delete();
    this.context?.flags.delete();
    this.#events.removeAllListeners();
    super.destroy();
  }

  /**
   * Goes straight to the engine, as this setting has no field in the state.
   */
  get useBrowserAuthorisationCookies(): boolean {
    return this.context?.settings.useBrowserAuthorisationCookies ?? false;
  }

  /**
   * Without an engine the value is dropped, not kept for later.
   */
  setUseBrowserAuthorisationCookies(value: Settings['useBrowserAuthorisationCookies']): void {
    if (this.context) this.context.settings.useBrowserAuthorisationCookies = value;
  }

  get allEnabled(): readonly string[] {
    return this.allEnabledFlags;
  }

  /** The name of the flag for `isEnabled`. Empty without an engine. */
  get equationEditorFlag(): string {
    return this.context?.flags.equationEditorFlag ?? '';
  }

  get plexioConverterFlag(): string {
    return this.context?.flags.plexioConverterFlag ?? '';
  }

  get minimapFlag(): string {
    return this.context?.flags.minimapFlag ?? '';
  }

  get videoRecordingFlag(): string {
    return this.context?.flags.videoRecordingFlag ?? '';
  }

  get drawingInstrumentsFlag(): string {
    return this.context?.flags.drawingInstrumentsFlag ?? '';
  }

  get drawingPredictionForMouseFlag(): string {
    return this.context?.flags.drawingPredictionForMouseFlag ?? '';
  }

  /**
   * Without an engine every flag counts as off, and `enable` and `disable` have no effect.
   */
  isEnabled(flag: string): boolean {
    return this.context?.flags.isEnabled(flag) ?? false;
  }

  enable(flag: string): void {
    this.context?.flags.enable(flag);
  }

  disable(flag: string): void {
    this.context?.flags.disable(flag);
  }

  setEnabled(flag: string, isOn: boolean): void {
    if (isOn) this.enable(flag);
    else this.disable(flag);
  }

  /** Resets only the state. The engine keeps its values, and its next change brings them back. */
  reset(): void {
    this.store?.reset(defaultSettingsState);
  }

  #follow({ engine, onChange }: Pick<ModuleOptions<Source, SettingsState>, 'engine' | 'onChange'>): void {
    const context = { settings: engine.settings(), flags: engine.featureFlags() };
    this.begin(context, onChange);
    // Hooked up after `begin`, so that a change finds the module started. Settings and flags share
    // one handler, which rebuilds everything.
    context.settings.onChange = () => this.#changed();
    context.flags.onChange = () => this.#changed();
  }

  #changed(): void {
    // Has to be read before the reset, which replaces the state. Otherwise listeners would get the
    // new state twice and couldn't compare.
    const previous = this.store?.getState() ?? defaultSettingsState;
    this.store?.reset();
    const state = this.store?.getState() ?? defaultSettingsState;
    this.#events.emit('change', state, previous);
  }
}
