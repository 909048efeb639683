import type { Remover } from '#common';
import { type Formatter, getBrowserLanguage } from '#i18n';
import { panelEvents } from '#platform/panel/plugins';
import {
  AccountRecord,
  CloudCopy,
  type Host,
  HostKind,
  inTurn,
  loadTexts,
  type MicroApp,
  workerTicks,
} from '#webcommon';
import { portalTelemetry } from '#webcommon/portal';
import { PanelEffects, PanelSounds } from './panel-player.ts';
import { PANEL_VERSION, PanelPreference } from './panel-preference.ts';
import type { PanelProgram } from './panel-program.ts';
import { PanelRecord, recordNumber } from './panel-record.ts';
import { PanelWindow } from './panel-window.ts';
import { isEditorId } from './window-ids.ts';

/** Whose the settings are: the panel keeps apart what each teacher has, and doesn't tell her id. */
const PANEL_USER = 'panel';
const NOBODY = '';

/** What the app has to know of the panel. */
export interface PanelFacts {
  /** Compared as text: "28" has the voice assistant, "31" and "32" are the slot-in module. */
  osVersion: string;
  /** "chromeos" shows who is signed in. */
  targetDevice: string;
  /** The panel has an account service that keeps preferences. */
  isIDPSupported: boolean;
}

export interface PanelHost<Config extends object> extends Host<Config> {
  readonly window: PanelWindow<Config>;
}

/** The start of a micro-app in a floating window of the panel, or in the window that edits for one. */
export class PanelStart<Config extends object> {
  readonly app: MicroApp<Config>;
  readonly program: PanelProgram;
  readonly facts: PanelFacts;
  readonly host: PanelHost<Config>;
  readonly isEditor: boolean;
  readonly #account: AccountRecord<Config>;
  readonly #record: PanelRecord<Config>;
  readonly #service: CloudCopy<Config>;
  /** Never fails: what the panel doesn't take waits for the next change. */
  readonly upload = inTurn(() => this.#send());

  static async begin<Config extends object>(app: MicroApp<Config>, program: PanelProgram): Promise<PanelStart<Config>> {
    const { windows, identity } = program;
    const [{ windowId }, { osVersion }, { isIDPSupported = false }, { targetDevice = '' }] = await Promise.all([
      windows.getWindowID(),
      windows.getAndroidVersion().catch(() => ({ osVersion: '' })),
      identity.isIDPSupported().catch(() => ({ isIDPSupported: false })),
      identity.getTargetDevice().catch(() => ({ targetDevice: '' })),
      loadTexts(getBrowserLanguage(), app.texts),
    ]);
    return new PanelStart(app, program, windowId, { osVersion, isIDPSupported, targetDevice });
  }

  private constructor(app: MicroApp<Config>, program: PanelProgram, windowId: string, facts: PanelFacts) {
    this.app = app;
    this.program = program;
    this.facts = facts;
    this.isEditor = isEditorId(windowId);
    this.#account = new AccountRecord(app, recordNumber(windowId));
    this.#record = new PanelRecord(windowId, this.#account);
    this.#service = new CloudCopy(app, this.#account, new PanelPreference(program.identity));
    this.host = {
      kind: HostKind.PANEL,
      version: PANEL_VERSION,
      // Windows speak to each other through the panel.
      messages: { send: () => {}, listen: () => () => {} },
      storage: this.#record,
      sounds: new PanelSounds(program.windows, windowId),
      effects: new PanelEffects(program),
      telemetry: { track: (event, properties) => this.track(event, properties) },
      ticks: workerTicks(),
      window: new PanelWindow(app.name, windowId, facts.osVersion, program, this.#record),
    };
    // The window for which an editor changes something hears of it, and brings it to the panel.
    if (this.isEditor) return;
    this.#account.onChange = (counts) => {
      this.#service.noteChange();
      if (counts) void this.upload();
    };
  }

  /** The settings with which the window opens. There are always some. */
  async restore(formatter: Formatter): Promise<Config> {
    const own = this.#record.stored;
    if (this.isEditor) return this.#begin(own, formatter);
    const open = await this.host.window.openIds();
    this.#record.keepOnly(open);
    // Alone, it is the start of the app: what the teacher has may have changed elsewhere.
    return this.#begin(own && open.length > 1 ? own : await this.#fromAccount(formatter), formatter);
  }

  /** With what a window begins that this one opens. */
  async forNextWindow(): Promise<Config> {
    const opener = this.#record.stored!;
    return this.app.inherit?.(opener, await this.#account.open(this.#user)) ?? opener;
  }

  /** Somebody else has signed in on the panel: nothing of the teacher before her may stay, or get into what is hers. */
  followSignIn(restored: (config: Config) => void, formatter: Formatter): Remover {
    if (!this.facts.isIDPSupported || this.isEditor) return () => {};
    return this.program.identity.on(panelEvents.signIn, async () => {
      await this.host.window.closeEditor();
      await this.forget();
      restored(this.#begin(await this.#fromAccount(formatter), formatter));
    });
  }

  /** Hears what the other page of this window changes: its editor, or the one for which it edits. */
  follow(changed: (config: Config) => void): Remover {
    return this.#record.follow((config) => {
      changed(config);
      if (this.isEditor) return;
      this.#service.noteChange();
      void this.upload();
    });
  }

  /** Nothing of the teacher's stays on the panel but what its account service has. */
  async forget(): Promise<void> {
    this.#record.leave();
    await this.#account.forget(this.#user);
  }

  async #send(): Promise<void> {
    if (!this.facts.isIDPSupported || !this.#service.isBehind) return;
    await this.#service.meet(PANEL_USER).catch((error) => console.warn('The panel did not take the settings:', error));
  }

  track(event: string, properties: Readonly<Record<string, unknown>> = {}): void {
    const Platform = this.facts.targetDevice === 'chromeos' ? { Platform: 'Chromebox Reference' } : {};
    portalTelemetry.mixpanelTrackHelper(event, { Source: 'Panel', ...Platform, ...properties });
  }

  get #user(): string {
    return this.facts.isIDPSupported ? PANEL_USER : NOBODY;
  }

  #begin(stored: Config | undefined, formatter: Formatter): Config {
    const config = stored ? this.app.repair(stored, formatter).data : this.app.buildDefaults(formatter);
    this.#record.start(this.#user, config);
    return config;
  }

  /** What the teacher has, here and in the panel's account service. Only a read that finds nothing there creates it. */
  async #fromAccount(formatter: Formatter): Promise<Config | undefined> {
    const copy = await this.#account.open(this.#user);
    if (!this.facts.isIDPSupported) return copy;
    try {
      return await this.#service.meet(PANEL_USER, () => this.app.buildDefaults(formatter));
    } catch (error) {
      console.warn('The settings on the panel can not be read:', error);
      return copy;
    }
  }
}
