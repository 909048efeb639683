import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { DebounceMode, Debouncer } from '#common';
import type { Host } from '#webcommon';
import {
  buildDefaultList,
  canBeKept,
  changesOf,
  createNewSpinnerList,
  type Draft,
  type Drafts,
  draftKey,
  draftOf,
  draftsOfList,
  EditWindow,
  finished,
  fromStored,
  isListLimitReached,
  type Lists,
  livingLists,
  resumed,
  type SpinnerConfig,
  type SpinnerFormatter,
  type SpinnerList,
  type SpinnerSettings,
  selectedList,
  spinnerSettings,
  toStored,
  unfinishedList,
  unfinishedNewList,
  withChanged,
  withDeleted,
  withDraft,
  withSelected,
  withWritten,
  writtenIn,
} from '../model/index.ts';
import { type SpinnerTelemetry, spinnerTelemetry } from './telemetry.ts';

export interface SpinnerState extends Lists {
  editWindow: EditWindow;
  /** Contents of the list editor. The stored list changes only when the teacher saves. */
  draft?: Draft;
  /** The question that the editor asks. */
  asking?: 'cancel' | 'delete';
  /** The wheel isn't turning. Set by the wheel. */
  isAtRest: boolean;
}

/** Minimum time between two saves of an unfinished list. */
const WRITING_INTERVAL = 1000;

/** The state of a Spinner window, with a method for every change. Lasting changes are also saved by the host. */
export class SpinnerStore {
  readonly store = createStore<SpinnerState>(() => ({
    spinnerList: [],
    addEditSpinner: { selectedSpinnerListId: 0, isEdit: false, lastSelectedId: 0 },
    editWindow: EditWindow.Empty,
    isAtRest: true,
  }));
  readonly telemetry: SpinnerTelemetry;
  readonly #host: Host<SpinnerConfig>;
  readonly #writing = new Debouncer(WRITING_INTERVAL, DebounceMode.LATEST);
  /** Unfinished contents of list editors, from this window and earlier ones. */
  #drafts: Drafts = {};
  /** Key of the open editor's draft, followed by the keys of older drafts that were merged into it. */
  #draftKeys: readonly string[] = [];

  constructor(host: Host<SpinnerConfig>) {
    this.#host = host;
    this.telemetry = spinnerTelemetry(host.telemetry);
  }

  /** Loads restored settings, and reopens the drawer that was open. */
  apply(config: SpinnerConfig, formatter: SpinnerFormatter): void {
    const { addEditSpinner, editWindow } = config;
    this.take(config, formatter);
    this.store.setState({ editWindow: EditWindow.Empty });
    // An unfinished list is opened first, even if another window has changed the selection since.
    const unfinished = unfinishedList(this.#drafts, livingLists(this.#state));
    if (unfinished !== undefined) {
      if (draftsOfList(this.#drafts, unfinished).some((key) => this.#drafts[key]!.opened)) this.editList(unfinished);
      else this.createList(formatter, unfinished);
    } else if (editWindow === EditWindow.AddEditList) {
      if (addEditSpinner.isEdit) this.editList(selectedList(this.#state)!.id);
      else this.createList(formatter);
    } else {
      this.store.setState({ editWindow });
    }
  }

  /** Loads settings without opening a drawer. */
  take(config: SpinnerConfig, formatter: SpinnerFormatter): void {
    const { spinnerList, addEditSpinner, newList, drafts } = fromStored(config);
    this.#drafts = drafts ?? (newList ? withDraft({}, draftKey(Date.now()), { written: newList }) : {});
    this.store.setState({ spinnerList, addEditSpinner });
    if (livingLists(this.#state).length === 0) {
      this.store.setState({ spinnerList: [...spinnerList, buildDefaultList(formatter)] });
    }
  }

  /** In an editor window: opens the settings or the list that it was opened for. */
  openSurface({ editWindow, addEditSpinner }: SpinnerConfig, formatter: SpinnerFormatter): void {
    if (editWindow === EditWindow.Settings) this.store.setState({ editWindow });
    else if (addEditSpinner.isEdit) this.editList(selectedList(this.#state)!.id);
    else this.createList(formatter, unfinishedNewList(this.#drafts, livingLists(this.#state)));
  }

  selectList(id: number): void {
    this.#commit({ ...withSelected(this.#state, id, false), editWindow: EditWindow.Empty });
    this.telemetry.send('spinnerOpened', { spinnerName: selectedList(this.#state)!.list_name });
  }

  openSettings(): void {
    this.#commit({ editWindow: EditWindow.Settings }, false);
    this.#host.editWindow?.open('settings');
  }

  /** Closes the drawer and discards what was in the list editor. */
  closeDrawer(): void {
    if (this.#state.editWindow === EditWindow.Empty) return;
    this.#leaveEditor();
    this.#commit({ editWindow: EditWindow.Empty }, false);
    this.#host.editWindow?.close();
  }

  changeSetting<Key extends keyof SpinnerSettings>(key: Key, value: SpinnerSettings[Key]): void {
    this.changeSelected((list) => ({ ...list, settings: { ...list.settings, [key]: value } }));
    this.telemetry.sendChanges<SpinnerSettings>(spinnerSettings, { [key]: value });
  }

  /** Changes the list on the wheel and saves it immediately. */
  changeSelected(change: (list: SpinnerList) => SpinnerList): void {
    const list = selectedList(this.#state);
    if (list) this.#commit(withChanged(this.#state, change(list)));
  }

  /** `id` belongs to an unfinished new list of an earlier window. */
  createList(formatter: SpinnerFormatter, id = Date.now()): void {
    if (isListLimitReached(this.#state)) return;
    this.#openEditor(createNewSpinnerList(formatter, id), true);
  }

  editList(id: number): void {
    this.#commit(withSelected(this.#state, id, true), false);
    this.#openEditor(selectedList(this.#state)!, false);
  }

  changeDraft(change: (draft: Draft) => Draft): void {
    const { draft } = this.#state;
    if (!draft) return;
    this.store.setState({ draft: change(draft) });
    this.#writing.processEvent(() => this.#storeDraft());
  }

  /** Saves the draft now. Called when the teacher leaves the page, since she may be about to close the window. */
  storeWriting(): void {
    this.#writing.flush();
  }

  /** Closes the editor, after a confirmation if changes would be lost. */
  cancelEditing(): void {
    if (this.hasUnsavedDraft) this.ask('cancel');
    else this.closeDrawer();
  }

  /** A click beside the editor asks for confirmation if there are unsaved changes. Otherwise it does nothing. */
  clickBesideEditor(): void {
    if (this.hasUnsavedDraft) this.ask('cancel');
  }

  ask(asking: SpinnerState['asking']): void {
    this.store.setState({ asking });
  }

  /** Saves the list and closes the editor. */
  keepDraft(): void {
    const { draft } = this.#state;
    if (!draft || !canBeKept(draft)) return;
    const list = finished(draft);
    const before = this.#state.spinnerList.find(({ id }) => id === list.id);
    const hasChanged = !before || !isSameContent(before, list);
    const lists = hasChanged ? withChanged(this.#state, list) : this.#state;
    this.#leaveEditor();
    this.#commit({ ...withSelected(lists, list.id, false), editWindow: EditWindow.Empty });
    this.#tellOfList(draft, list, before);
  }

  deleteList(formatter: SpinnerFormatter): void {
    const { draft } = this.#state;
    if (!draft) return;
    this.#leaveEditor();
    const lists = withDeleted(this.#state, draft.list.id, () => buildDefaultList(formatter));
    this.#commit({ ...lists, editWindow: EditWindow.Empty });
    this.telemetry.send('spinnerDeleted', { spinnerName: draft.list.list_name });
  }

  /** Whether closing the editor would lose changes. A new list always counts as changed. */
  get hasUnsavedDraft(): boolean {
    const { draft, spinnerList } = this.#state;
    if (!draft) return false;
    const kept = spinnerList.find(({ id }) => id === draft.list.id);
    return draft.isNew || !kept || !isSameContent(kept, draft.list);
  }

  get #state(): SpinnerState {
    return this.store.getState();
  }

  #openEditor(list: SpinnerList, isNew: boolean): void {
    const { editWindow } = this.#host;
    if (!editWindow) this.#openDraft(list, isNew);
    const addEditSpinner = { ...this.#state.addEditSpinner, isEdit: !isNew };
    this.#commit({ addEditSpinner, editWindow: EditWindow.AddEditList }, false);
    editWindow?.open('list');
  }

  #openDraft(list: SpinnerList, isNew: boolean): void {
    const kept = draftsOfList(this.#drafts, list.id);
    this.store.setState({ draft: kept.reduce((draft, key) => this.#withKept(draft, key), draftOf(list, isNew)) });
    const own = isNew ? draftKey(list.id) : draftKey(list.id, this.#host.storage.windowId);
    this.#draftKeys = [own, ...kept.filter((key) => key !== own)];
  }

  /** `counts` is false for changes that don't bring the next upload closer. */
  #commit(changes: Partial<Lists> & { editWindow?: EditWindow }, counts = true): void {
    this.store.setState(changes);
    this.#host.storage.update({ ...toStored(changes), drafts: this.#drafts, newList: undefined }, { counts });
  }

  /** Stores the unfinished list, so that it survives a closed window or a power cut. */
  #storeDraft(): void {
    const { draft } = this.#state;
    if (!draft) return;
    const [own] = this.#draftKeys;
    this.#forgetDrafts();
    this.#drafts = withDraft(this.#drafts, own!, { written: writtenIn(draft), opened: draft.opened });
    this.#host.storage.update({ drafts: this.#drafts }, { counts: false });
  }

  /** Merges a stored draft of an earlier editor into this one. */
  #withKept(draft: Draft, key: string): Draft {
    const { written, opened } = this.#drafts[key]!;
    if (!written) return draft;
    if (!opened) return withWritten(draft, written);
    const { list, leftOut } = resumed(draft.list, written, opened);
    return { ...draft, list, leftOut: draft.leftOut + leftOut };
  }

  #forgetDrafts(): void {
    const stored = this.#draftKeys.filter((key) => this.#drafts[key]?.written);
    this.#drafts = stored.reduce((drafts, key) => withDraft(drafts, key, {}), this.#drafts);
  }

  /** Resets the editor. Its contents were saved or discarded. */
  #leaveEditor(): void {
    this.#writing.cancel();
    this.store.setState({ draft: undefined, asking: undefined });
    this.#forgetDrafts();
    this.#draftKeys = [];
  }

  #tellOfList(draft: Draft, list: SpinnerList, before: SpinnerList | undefined): void {
    const { edited, added, deleted } = changesOf(before?.list_value ?? [], list.list_value);
    const today = new Date();
    const shared = {
      spinnerName: list.list_name,
      isImported: draft.imported > 0,
      listItemsTotal: list.list_value.length,
      listItemsPasted: draft.pasted,
      listItemsAdded: added,
    };
    if (before) {
      const changes = { listItemsEdited: edited, listItemsDeleted: deleted };
      this.telemetry.send('editSpinner', { ...shared, ...changes, dateUpdated: today });
    } else {
      this.telemetry.send('createSpinner', { ...shared, dateCreated: today });
    }
  }
}

function isSameContent(one: SpinnerList, other: SpinnerList): boolean {
  const content = ({ list_name, list_value }: SpinnerList) => JSON.stringify([list_name, list_value]);
  return content(one) === content(other);
}

/** Reads from the store and redraws the component when the result changes. */
export function useSpinner<Selected>(spinner: SpinnerStore, select: (state: SpinnerState) => Selected): Selected {
  return useStore(spinner.store, select);
}
