import type { ObservableValues } from '../observable-values.ts';
import { defaultSettings, type Settings } from '../settings.ts';
import { type Exposed, expose } from './exposed.ts';
import { Handle } from './handle.ts';

const enums = ['userWorkspace', 'minimapDisplayMode', 'minimapPosition', 'measurementSystem'] as const;

/** Base of objects that report each change of their values. */
class Watched extends Handle {
  onChange: (() => void) | undefined;

  protected override released(): void {
    this.onChange = undefined;
  }
}

export type EngineSettings = Watched & Exposed<Settings, (typeof enums)[number]>;

export function exposeSettings(values: ObservableValues<Settings>): EngineSettings {
  const handle = new Watched();
  expose(handle, Object.keys(defaultSettings) as (keyof Settings)[], values, enums);
  return handle as EngineSettings;
}

/** Features that can be switched on and off, besides the settings. Scripts refer to them by these identifiers. */
export class FeatureFlags extends Watched {
  readonly equationEditorFlag = 'equation-editor';
  readonly plexioConverterFlag = 'plexio-converter';
  readonly minimapFlag = 'minimap';
  readonly videoRecordingFlag = 'video-recording';
  readonly drawingInstrumentsFlag = 'drawing-instruments';
  readonly drawingPredictionForMouseFlag = 'drawing-prediction-for-mouse';
  readonly optionalFeatures: readonly string[] = [
    this.equationEditorFlag,
    this.minimapFlag,
    this.drawingInstrumentsFlag,
    this.drawingPredictionForMouseFlag,
  ];
  readonly debugFeatures: readonly string[] = [];
  // Without the samples between two frames, a quick circle drawn with a mouse has corners.
  readonly #enabled = new Set<string>(this.optionalFeatures);

  get allEnabled(): string[] {
    return [...this.#enabled];
  }

  isEnabled(flag: string): boolean {
    return this.#enabled.has(flag);
  }

  enable(flag: string): void {
    if (this.#enabled.has(flag)) return;
    this.#enabled.add(flag);
    this.onChange?.();
  }

  disable(flag: string): void {
    if (this.#enabled.delete(flag)) this.onChange?.();
  }
}
