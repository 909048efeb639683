import { createContext, use } from 'react';
import type { EditWindow, Host, ImportedTable } from '#webcommon';
import {
  editorIdOf,
  isEditorId,
  logFailure,
  ownerIdOf,
  type PanelApp,
  type PanelWindow,
  type WindowMessage,
} from '#webcommon/host/panel';
import { livingLists, type SpinnerConfig, selectedList } from '../model/index.ts';
import { SpinnerStore } from '../store/index.ts';
import { plugins } from './spinner-program.ts';
import { type LaunchRequest, VoiceAssistantBridge } from './voice-assistant.ts';

/** Messages between the Spinner's windows, in addition to those of all apps. */
export interface SpinnerDataChangeMessage extends WindowMessage {
  /** To an open list editor: another window wants to edit. */
  isSettingsEditListClicked?: true;
  /** To an editor: the voice assistant has started the wheel behind it. */
  isSpinTriggeredByVoiceAssistant?: true;
}

/** Name prefix of the lock that the page of an open list editor holds. Only one may be open. */
const LIST_EDITOR = 'Spinner list editor ';

/** The Spinner in a floating window of the panel. */
export class PanelSpinner {
  readonly panel: PanelApp<SpinnerConfig>;
  readonly host: Host<SpinnerConfig>;
  readonly spinner: SpinnerStore;
  readonly assistant: VoiceAssistantBridge | undefined;
  #launch: LaunchRequest | undefined;

  constructor(panel: PanelApp<SpinnerConfig>) {
    this.panel = panel;
    const { host } = panel;
    host.sounds.tick = (durationInMills) =>
      void plugins.FloatWindowHelper.playSpinningTickSound({ durationInMills }).catch(logFailure);
    this.host = panel.isEditor ? { ...host, importTable } : { ...host, editWindow: this.#editWindow() };
    this.spinner = new SpinnerStore(this.host);
    this.assistant = VoiceAssistantBridge.on(panel.facts, ownerIdOf(this.window.id));
  }

  get window(): PanelWindow<SpinnerConfig> {
    return this.panel.window;
  }

  /** The voice assistant's request that started the app; undefined if the teacher started it. */
  get launch(): LaunchRequest | undefined {
    return this.#launch;
  }

  async askForLaunch(): Promise<void> {
    try {
      this.#launch = await this.assistant?.launchRequest();
    } catch (error) {
      logFailure(error);
    }
  }

  async tellEditor(message: SpinnerDataChangeMessage): Promise<void> {
    if (this.window.store.getState().editor) await this.window.tell(editorIdOf(this.window.id), message);
  }

  /** Marks this page as the open list editor until the returned function is called. */
  holdListEditor(): () => void {
    const stop = new AbortController();
    const held = new Promise<void>((resolve) => stop.signal.addEventListener('abort', () => resolve()));
    navigator.locks.request(LIST_EDITOR + this.window.id, () => held).catch(logFailure);
    return () => stop.abort();
  }

  #editWindow(): EditWindow {
    const { window } = this;
    const open = async (surface: 'list' | 'settings') => {
      const other = window.store.getState().zoom === 'full' ? undefined : await otherListEditor(window.id);
      // The editor may have crashed. Then the message fails, and a new one can open.
      const isAsked = other && (await window.tell(other, { isSettingsEditListClicked: true }));
      if (isAsked || !(await window.openEditor(surface))) this.spinner.closeDrawer();
    };
    return { open: (surface) => void open(surface), close: () => void window.closeEditor() };
  }
}

async function importTable(): Promise<ImportedTable | undefined> {
  const { invalidFileSelection, fileName = '', entries } = await plugins.FloatWindowHelper.importCSVFile();
  if (invalidFileSelection) return { fileName };
  return entries?.length ? { fileName, entries: entries.flat() } : undefined;
}

async function otherListEditor(windowId: string): Promise<string | undefined> {
  const { held = [] } = await navigator.locks.query();
  const ids = held.flatMap(({ name = '' }) => (name.startsWith(LIST_EDITOR) ? [name.slice(LIST_EDITOR.length)] : []));
  return ids.find((id) => isEditorId(id) && id !== editorIdOf(windowId));
}

export function nameOnWheel(spinner: SpinnerStore): string {
  return selectedList(spinner.store.getState())?.list_name ?? '';
}

export function countLists(spinner: SpinnerStore): number {
  return livingLists(spinner.store.getState()).length;
}

export const PanelSpinnerContext = createContext<PanelSpinner | undefined>(undefined);

export function usePanelSpinner(): PanelSpinner {
  const panel = use(PanelSpinnerContext);
  if (!panel) throw new Error('The component stands outside the panel');
  return panel;
}
