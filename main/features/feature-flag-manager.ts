import { IpcChannel, receive } from '#bridge';
import { Emitter, Environment, FeatureFlag } from '#common';
import type { KeyInput } from '#platform/shell';
import { DEFAULT_ENVIRONMENT } from '../configuration/index.ts';
import { featureFlagStorage } from './feature-flag-storage.ts';

type FeatureFlagEvents = {
  'feature-flag-changed': [feature: string, enabled: boolean];
};

/** Keeps the installation's feature flags. Flags that this version doesn't know are kept and passed on, too. */
export class FeatureFlagManager extends Emitter<FeatureFlagEvents> {
  readonly #flags = featureFlagStorage.get();

  constructor() {
    super();
    receive(IpcChannel.FEATURE_FLAG_INTERFACE_READY, () => this.emitFlags());
  }

  isEnabled(flag: string): boolean {
    return Object.hasOwn(this.#flags, flag) && this.#flags[flag] === true;
  }

  setEnabled(flag: string, enabled: boolean): void {
    this.#flags[flag] = enabled;
    featureFlagStorage.set(this.#flags);
    this.emit('feature-flag-changed', flag, enabled);
  }

  updateFlags(flags: Readonly<Record<string, boolean>>): void {
    for (const [flag, enabled] of Object.entries(flags)) this.setEnabled(flag, enabled);
  }

  resetFlags(): void {
    for (const flag of Object.keys(this.#flags)) this.setEnabled(flag, false);
  }

  /** Emits every flag again, for a page that has just started to listen. */
  emitFlags(): void {
    for (const [flag, enabled] of Object.entries(this.#flags)) this.emit('feature-flag-changed', flag, enabled);
  }

  /** Testers toggle flags with Alt, Shift and a digit. Disabled in release builds. */
  toggleDebugFeatureFlag({ type, alt, shift, code }: KeyInput): void {
    if (DEFAULT_ENVIRONMENT === Environment.PROD || type !== 'keyDown' || !alt || !shift) return;
    if (code === 'Digit1') this.setEnabled(FeatureFlag.APP_STORES, !this.isEnabled(FeatureFlag.APP_STORES));
    if (code === 'Digit0') this.resetFlags();
  }
}
