import type { Deskhost } from '#bridge';
import type { MicroAppName } from '#common';
import type { CatalogFamily, Formatter } from '#i18n';
import type { Repaired } from './repair/index.ts';
import type { ToldProperties } from './settings/index.ts';

/** What tells the Spinner from the Timer in the modules that both use. */
export interface MicroApp<Config extends object = object> {
  /** How the suite names the app: in its windows, its configuration and its counts. */
  readonly name: MicroAppName;
  /** Where the browser keeps what the open windows show. */
  readonly mirrorKey: string;
  /** The app's own texts. */
  readonly texts: CatalogFamily;
  /** The settings of a teacher who has none. */
  buildDefaults(formatter: Formatter): Config;
  /** Makes usable what comes from outside the window. */
  repair(record: object, formatter: Formatter): Repaired<Config>;
  /**
   * What a further window begins with, where that isn't all that its opener shows. `copy` is what the teacher has by now
   * from all windows. Neither has been repaired.
   */
  inherit?(opener: Config, copy: Config | undefined): Config;
  /** What the usage statistics of a web page hear with every event, besides what the event tells. */
  describe?(config: Config): ToldProperties;
  /** Hands a part of the engagement record to the main process. Writes that count bring the next upload closer. */
  write(bridge: Deskhost, patch: string, counts: boolean): void;
}
