import type { Deskhost } from '#bridge';
import type { MicroAppName } from '#common';
import type { CatalogFamily, Formatter } from '#i18n';
import type { Repaired } from './repair/index.ts';
import type { TelemetryProperties } from './settings/index.ts';

/** The differences between the Spinner and the Timer, for the modules that both use. */
export interface MicroApp<Config extends object = object> {
  /** The app's name in the suite's windows, configuration and window counts. */
  readonly name: MicroAppName;
  /** Storage key for what the open windows show. */
  readonly mirrorKey: string;
  /** The app's own texts. */
  readonly texts: CatalogFamily;
  /** Settings for a new teacher. */
  buildDefaults(formatter: Formatter): Config;
  /** Repairs settings that come from storage, the cloud or another window. */
  repair(record: object, formatter: Formatter): Repaired<Config>;
  /**
   * The settings that a new window begins with. By default, all those of the window that opened it. `copy` has the
   * teacher's settings from all windows. Neither has been repaired.
   */
  inherit?(opener: Config, copy: Config | undefined): Config;
  /**
   * Returns how a change in one window of a panel affects the settings of the others, or undefined if it doesn't. The
   * returned function returns the same object if nothing changes.
   */
  spread?(changes: Partial<Config>): ((other: Config) => Config) | undefined;
  /** Properties that the usage statistics of a web page get with every event. */
  describe?(config: Config): TelemetryProperties;
  /** Sends a part of the engagement record to the main process. `counts` brings the next upload closer. */
  write(bridge: Deskhost, patch: string, counts: boolean): void;
}
