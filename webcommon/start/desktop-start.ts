import { createStore } from 'zustand/vanilla';
import { AppMessageType, type AppSettings, forCloud, type HostMessage, mergeWithCloud, microApps } from '#common';
import type { Formatter } from '#i18n';
import { addToConfig } from '../config.ts';
import { type DesktopHost, desktopHost } from '../host/index.ts';
import { loadTexts } from '../language/index.ts';
import type { MicroApp } from '../micro-app.ts';
import { hasSessionEnded, IdentityWebAPI, isOffline, messageAbout } from '../preference/index.ts';
import { isRecord } from '../repair/index.ts';
import { type HostState, initialHostState, reduceHostMessage } from './host-state.ts';

/**
 * The start of a micro-app in a window of the desktop suite. It gets its window id, language and configuration from the
 * host, and loads its settings. Any failure is reported to the host, which offers the teacher a solution.
 */
export class DesktopStart<Config extends object> {
  readonly app: MicroApp<Config>;
  readonly host: DesktopHost<Config>;
  readonly state = createStore<HostState>(() => initialHostState);
  readonly #preference: IdentityWebAPI;
  #restored: Promise<Config | undefined> | undefined;

  constructor(app: MicroApp<Config>, host: DesktopHost<Config> = desktopHost(app)) {
    this.app = app;
    this.host = host;
    this.#preference = new IdentityWebAPI(microApps[app.name].applicationId, host);
    this.state.subscribe((state, before) => {
      host.storage.isLocalOnlyMode = state.isLocalOnlyMode;
      if (state.idList.length < before.idList.length) host.storage.mirror.keepOnly(state.idList);
    });
    host.messages.listen((message) => {
      this.#hear(message).catch((error) => this.#fail('The texts can not be loaded', error));
    });
  }

  /** Requests information from the host. The answers arrive as messages in any order. */
  async begin(): Promise<void> {
    const { bridge, messages } = this.host;
    try {
      const [{ signedIn }, config] = await Promise.all([
        bridge.getSignInStatus(),
        bridge.getWidgetConfig(this.app.name),
      ]);
      this.state.setState({ isLocalOnlyMode: !signedIn });
      addToConfig(config);
      console.log(`The configuration of the ${this.app.name} has come`);
      messages.send(AppMessageType.AppLocale);
      bridge.getWidgetWindowIds(this.app.name);
    } catch (error) {
      this.#fail('Error when init config', error);
    }
  }

  /**
   * Loads this window's settings once the host has sent the ids. Returns undefined if that fails. Repeated calls share
   * the result.
   */
  restore(formatter: Formatter): Promise<Config | undefined> {
    this.#restored ??= this.#restore(formatter).catch((error) => this.#fail('The settings can not be restored', error));
    return this.#restored;
  }

  /** Tells the host that the app is ready to be shown. */
  reportLoaded(): void {
    this.host.messages.send(AppMessageType.AppReady);
  }

  async #restore(formatter: Formatter): Promise<Config> {
    const { windowId, triggerWindowId, idList } = await this.#windowIds();
    const { storage } = this.host;
    const { windows, copy } = await storage.read();
    const own = this.state.getState().isLocalOnlyMode ? undefined : windows[windowId];
    // If the opener hasn't changed its settings yet, they exist only in the mirror.
    const opener = triggerWindowId && (storage.mirror.get(triggerWindowId) ?? windows[triggerWindowId]);
    const inherited = opener ? (this.app.inherit?.(opener, copy) ?? opener) : undefined;
    // Any of these may come from another program, version or computer.
    const stored = own ?? inherited ?? (await this.#fromCloud(formatter, copy)) ?? copy;
    const config = stored ? this.app.repair(stored, formatter).data : this.app.buildDefaults(formatter);
    storage.mirror.keepOnly(idList);
    storage.start(windowId, config);
    return config;
  }

  /** Returns undefined without a connection or sign-in, and also if the cloud fails but there is a local copy. */
  async #fromCloud(formatter: Formatter, copy: Config | undefined): Promise<Config | undefined> {
    if (this.state.getState().isLocalOnlyMode) return undefined;
    const preference = this.#preference;
    let stored: unknown;
    try {
      stored = await preference.getPanelAppPreference();
    } catch (error) {
      if (isOffline(error)) {
        console.log(`The ${this.app.name} is offline`);
        this.state.setState({ isLocalOnlyMode: true });
      } else if (copy && !hasSessionEnded(error)) {
        console.log(`The ${this.app.name} opens with what is on this computer: ${error}`);
      } else throw error;
      return undefined;
    }
    const logFailure = (error: unknown) => console.error('The cloud did not take the settings', error);
    if (stored === undefined || isEmpty(stored)) {
      if (copy) return undefined;
      const defaults = this.app.buildDefaults(formatter);
      await preference.createPanelAppPreference(defaults).catch(logFailure);
      return defaults;
    }
    // Unknown data isn't overwritten.
    if (!isRecord(stored)) return copy ?? this.app.buildDefaults(formatter);
    const { data, status } = this.app.repair(stored, formatter);
    if (status === 'updated') preference.updatePanelAppPreference(data).catch(logFailure);
    return copy ? this.#together(data, copy) : data;
  }

  /** The main process normally merges both first, but its connection to the cloud may have failed. */
  #together(cloud: Config, copy: Config): Config {
    const { name } = this.app;
    return forCloud(name, mergeWithCloud(name, cloud as AppSettings, copy as AppSettings)) as Config;
  }

  #windowIds(): Promise<HostState & { windowId: number }> {
    return new Promise((resolve) => {
      const look = (state: HostState) => {
        const { windowId } = state;
        if (windowId === undefined) return;
        stop();
        resolve({ ...state, windowId });
      };
      const stop = this.state.subscribe(look);
      look(this.state.getState());
    });
  }

  async #hear(message: HostMessage): Promise<void> {
    this.state.setState(reduceHostMessage(message, this.app.name));
    if (message.type !== AppMessageType.AppLocale) return;
    await loadTexts(message.locale, this.app.texts);
    this.state.setState({ currentLang: message.locale });
  }

  #fail(what: string, error: unknown): undefined {
    console.error(what, error);
    this.host.messages.send(messageAbout(error));
  }
}

function isEmpty(value: unknown): boolean {
  return isRecord(value) && Object.keys(value).length === 0;
}
