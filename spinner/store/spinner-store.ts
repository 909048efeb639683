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
  /** What the list editor holds. No list changes before the teacher says so. */
  draft?: Draft;
  /** What the editor wants to be sure of. */
  asking?: 'cancel' | 'delete';
}

/** Milliseconds between two times at which a list is stored while it is being written. */
const WRITING_INTERVAL = 1000;

/**
 * What a Spinner window shows, and every way to change it. A change goes into the store and, as soon as it is one that
 * stays, to wherever the host keeps the settings.
 */
export class SpinnerStore {
  readonly store = createStore<SpinnerState>(() => ({
    spinnerList: [],
    addEditSpinner: { selectedSpinnerListId: 0, isEdit: false, lastSelectedId: 0 },
    editWindow: EditWindow.Empty,
  }));
  readonly telemetry: SpinnerTelemetry;
  readonly #host: Host<SpinnerConfig>;
  readonly #writing = new Debouncer(WRITING_INTERVAL, DebounceMode.LATEST);
  /** What editors have held and not finished, in this window and in those before it. */
  #drafts: Drafts = {};
  /** Where the open editor keeps what it holds, and behind that the drafts with which it has gone on. */
  #draftKeys: readonly string[] = [];

  constructor(host: Host<SpinnerConfig>) {
    this.#host = host;
    this.telemetry = spinnerTelemetry(host.telemetry);
  }

  /** Takes restored settings, and opens the surface that the window had. */
  apply(config: SpinnerConfig, formatter: SpinnerFormatter): void {
    const { addEditSpinner, editWindow } = config;
    this.take(config, formatter);
    this.store.setState({ editWindow: EditWindow.Empty });
    // Another window may have shown something else since.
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

  /** Takes settings, and opens nothing. */
  take(config: SpinnerConfig, formatter: SpinnerFormatter): void {
    const { spinnerList, addEditSpinner, newList, drafts } = fromStored(config);
    this.#drafts = drafts ?? (newList ? withDraft({}, draftKey(Date.now()), { written: newList }) : {});
    this.store.setState({ spinnerList, addEditSpinner });
    if (livingLists(this.#state).length === 0) {
      this.store.setState({ spinnerList: [...spinnerList, buildDefaultList(formatter)] });
    }
  }

  /** In a window that only edits: opens what it was opened for. */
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

  /** Whatever the list editor held is forgotten. */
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

  /** A change of the list on the wheel that is kept at once. */
  changeSelected(change: (list: SpinnerList) => SpinnerList): void {
    const list = selectedList(this.#state);
    if (list) this.#commit(withChanged(this.#state, change(list)));
  }

  /** `id`: that of one which was begun in an earlier window. */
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

  /** The teacher turns to something else, and it may be the button that closes the window. */
  storeWriting(): void {
    this.#writing.flush();
  }

  /** Leaves the editor, after a question where something would be lost. */
  cancelEditing(): void {
    if (this.#wouldLose()) this.ask('cancel');
    else this.closeDrawer();
  }

  /** A click beside the editor leaves it open as long as nothing would be lost. */
  clickBesideEditor(): void {
    if (this.#wouldLose()) this.ask('cancel');
  }

  ask(asking: SpinnerState['asking']): void {
    this.store.setState({ asking });
  }

  /** Keeps what the editor holds, and closes it. */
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

  get #state(): SpinnerState {
    return this.store.getState();
  }

  /** A new list always counts: the teacher has at least begun it. */
  #wouldLose(): boolean {
    const { draft, spinnerList } = this.#state;
    if (!draft) return false;
    const kept = spinnerList.find(({ id }) => id === draft.list.id);
    return draft.isNew || !kept || !isSameContent(kept, draft.list);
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

  /** `counts`: brings the next upload closer. */
  #commit(changes: Partial<Lists> & { editWindow?: EditWindow }, counts = true): void {
    this.store.setState(changes);
    this.#host.storage.update({ ...toStored(changes), drafts: this.#drafts, newList: undefined }, { counts });
  }

  /** Nobody types her class twice because the window was closed, or the power went. */
  #storeDraft(): void {
    const { draft } = this.#state;
    if (!draft) return;
    const [own] = this.#draftKeys;
    this.#forgetDrafts();
    this.#drafts = withDraft(this.#drafts, own!, { written: writtenIn(draft), opened: draft.opened });
    this.#host.storage.update({ drafts: this.#drafts }, { counts: false });
  }

  /** Goes on where an earlier window was closed. */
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

  /** What it held is kept by now, or no longer wanted. */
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

/** Draws again when what is selected changes. */
export function useSpinner<Selected>(spinner: SpinnerStore, select: (state: SpinnerState) => Selected): Selected {
  return useStore(spinner.store, select);
}
